/*
 * Plays random trades in a test shop and checks that no lamp gets lost or counted twice. Each case
 * opens a shop with a known stock and runs 80 rounds of two deeds at once, drawn from dice whose
 * seed is the stock. The deeds go through the backend's functions, except for the gateway's
 * notices and the overdue payments, which change the database directly. After each round, the
 * units on the shelf, in orders and in sales must add up to the starting stock. For a restaurant,
 * the approved online payments must also equal the guests' sales in the books.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { CheckoutQuoteAnswer, ShippingOptionsAnswer } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import { holdsReservedStock } from "../../src/pos/cart/staleReservations";
import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import { changeAsInCloud } from "../asInCloud";
import type { PlainRecord } from "../firestore/values";
import { readRecords } from "../plainData";
import type { GatewayOutcome } from "../services/gateways";
import { type Backend, startBackend } from "../startBackend";
import { type BuyersShop, openBuyersShop } from "../testing/buyersShop";
import { SESSION_COLLECTION } from "./checkoutSessions";
import { endAllOverduePayments, settlePayment } from "./gatewayPayments";

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the system choose a free port. The cases share this backend, so each one opens its
  // shop under an email of its own.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const lamp = { name: "Lámpara", price: 70_000 };
/**
 * Each checkout here hands in this same secret, so a later cancellation can show it for whichever
 * session the dice find.
 */
const accessToken = "5e".repeat(32);
const buyer = {
  id: "f1",
  name: "Eva Ruiz",
  phone: "3001234567",
  address: "Calle 9 # 3-21",
  answers: [],
  city: "CALI",
  department: "VALLE DEL CAUCA",
};

/** Draws random numbers that are the same each time for the same seed. */
function createDice(seed: number) {
  let state = seed;
  const roll = (sides: number) => {
    // The state stays a whole number below 2 ** 31, so a roll gives 0 to sides - 1. Seed 12 makes
    // 13_242_195_285, which leaves 357_293_397, about 0.166 of the range. A roll among the 13
    // deeds of a plain store then gives 2, so the first case starts with "gateway".
    state = (state * 1_103_515_245 + 12_345) % 2 ** 31;
    return Math.floor((state / 2 ** 31) * sides);
  };
  // An empty list yields undefined in spite of the cast, so callers whose list may be empty fall
  // back to {}.
  return { roll, pick: <Item>(items: readonly Item[]) => items[roll(items.length)] as Item };
}

const readPayment = ({ catalogPayment }: PlainRecord) =>
  toFields(catalogPayment) as { provider?: string; sessionId?: string };

type Dice = ReturnType<typeof createDice>;

/**
 * "approved" stands here twice, so it comes in 2 of 8 draws. Refunds and chargebacks change
 * nothing until a payment has been approved.
 */
const OUTCOMES: GatewayOutcome[] = [
  ...(["approved", "approved", "declined", "failed", "cancelled", "expired", "refunded", "chargeback"] as const),
];

/** What buyers, the store, its tills and the gateways can do. They do it in any order, even when it makes no sense. */
function listDeeds(shop: BuyersShop, { roll, pick }: Dice) {
  /** Picks an order, usually one that still holds its goods. */
  const findOrder = async (isMeant: (order: PlainRecord) => boolean = () => true): Promise<PlainRecord> => {
    const orders = (await shop.listOrders()).sent.filter(isMeant);
    const held = orders.filter(holdsReservedStock);
    // Three rolls in four prefer an order with held goods. The fourth also finds orders that are
    // finished or cancelled, so that late and repeated deeds get tried.
    return pick(roll(4) && held.length > 0 ? held : orders) ?? {};
  };
  const findSessionId = async (...providers: string[]): Promise<string> => {
    const { catalogPayment } = await findOrder((order) => providers.includes(readPayment(order).provider ?? ""));
    // Without a matching order the id is empty. A notice then fails with NOT_FOUND, which the
    // round tolerates.
    return readPayment({ catalogPayment }).sessionId ?? "";
  };
  const buy = () => ({ items: [{ productId: "lamp", quantity: 1 + roll(3), catalogMode: "retail" }] });
  const start = async (provider: string, request: object) => {
    const { methods } = await shop.ask<CheckoutQuoteAnswer>("catalogCheckoutQuote", request);
    const methodId = methods.find((method) => method.provider === provider)?.id;
    // The key is drawn once per deed, so a second start below repeats it with another phone
    // number.
    const order = { ...request, methodId, idempotencyKey: randomUUID(), trackingAccessToken: accessToken };
    await shop.ask("catalogCheckoutStart", { ...order, customer: buyer });
    // The buyer changes their mind, or sends the order again because its answer was lost.
    if (roll(2)) await shop.ask("catalogCheckoutStart", { ...order, customer: { ...buyer, phone: "3119998877" } });
  };
  const decide = async (provider: string, decisions: string[]) =>
    shop.callAsStore(`catalogPayment${pick(decisions)}`, { sessionId: await findSessionId(provider) });
  // The request is spread last, so it can replace the empty deltas. The key is new each time,
  // which makes each call a mutation of its own.
  const commit = (request: PlainRecord) =>
    shop.callAsStore("inventoryCommitMutation", { idempotencyKey: randomUUID(), inventoryDeltas: [], ...request });
  const sell = (items: unknown, orderId = "") => {
    const id = randomUUID();
    return { collectionName: "sales", id, mode: "set", data: { id, storeId: "s1", items, orderId } };
  };
  return {
    chat: () =>
      shop.ask("catalogPublicSubmitOrder", { ...buy(), idempotencyKey: randomUUID(), customerId: shop.formId }),
    transfer: () => start("transfer", { ...buy(), delivery: { mode: "pickup" } }),
    gateway: () => start("wompi", { ...buy(), delivery: { mode: "pickup" } }),
    atDoor: async () => {
      const cart = buy();
      const ask = (request: object) =>
        shop.ask<ShippingOptionsAnswer>("catalogCheckoutShippingOptions", { ...cart, customer: buyer, ...request });
      const base = await ask({});
      const baseChoice = { baseShippingQuoteId: base.quoteId, baseShippingOptionId: base.options[0]?.id };
      // The price for paying at the door builds on a shipping option chosen before, so the first
      // answer's ids go into the second question. Only the second answer's ids go into the order.
      const { quoteId, options } = await ask({ paymentMode: "cash_on_delivery", ...baseChoice });
      const delivery = { mode: "shipping", shippingQuoteId: quoteId, shippingOptionId: options[0]?.id };
      await start("cashondelivery", { ...cart, delivery });
    },
    notice: async () => {
      const sessionId = await findSessionId("wompi");
      // No amount is passed, so the comparison with the session's total is skipped.
      await backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: pick(OUTCOMES) }));
    },
    // With a time this far ahead, a payment that began a moment ago counts as overdue, without
    // waiting out its 30 minutes.
    overdue: () => endAllOverduePayments(changeAsInCloud(backend.database), "2999-01-01T00:00:00.000Z"),
    buyerCancels: async () =>
      shop.ask("catalogCheckoutCancel", { sessionId: await findSessionId("wompi"), accessToken }),
    release: async () =>
      shop.callAsStore("catalogPublicResolveOrderReservation", { orderId: (await findOrder()).id, action: "cancel" }),
    decideTransfer: () => decide("transfer", ["ConfirmTransfer", "RejectTransfer", "CancelTransfer"]),
    decidePaid: () => decide("wompi", ["ConfirmPaidOrder", "ConfirmPaidOrder", "RejectPaidOrder"]),
    charge: async () => {
      const { id, items, paymentStatus, ...order } = await findOrder();
      // The till doesn't charge such an order before its transfer is confirmed.
      if (paymentStatus === "awaiting_manual_transfer") return;
      const isReserved = holdsReservedStock(order);
      const taken = readRecords({ items }, "items").reduce((sum, item) => sum + Number(item.quantity), 0);
      // Reserved goods have already left the shelf, so charging them only turns held units into
      // sold ones. For 3 lamps without a reservation, the delta is -3.
      const inventoryDeltas = isReserved ? [] : [{ productId: "lamp", stockDelta: -taken }];
      await commit({ buyerOrder: { id, isReserved }, inventoryDeltas, writes: [sell(items, String(id))] });
    },
    counterSale: () =>
      commit({
        inventoryDeltas: [{ productId: "lamp", stockDelta: -1 }],
        writes: [sell([{ productId: "lamp", quantity: 1 }])],
      }),
    storeCancels: async () => {
      const { id, items, status, paymentStatus }: PlainRecord = pick((await shop.listOrders()).ofStore) ?? {};
      if (paymentStatus !== "awaiting_manual_transfer" || isVoid({ status })) return;
      const stockDelta = countUnits([{ items }]);
      const write = { collectionName: "orders", id, mode: "update", data: { status: "canceled" } };
      // Ties the write to the status just read. The other deed of the round may end the same order
      // in between, and its goods would then return to the shelf twice.
      const precondition = { fieldEquals: { status } };
      await commit({ inventoryDeltas: [{ productId: "lamp", stockDelta }], writes: [{ ...write, precondition }] });
    },
  };
}

const countUnits = (records: readonly PlainRecord[]): number =>
  records.flatMap((record) => readRecords(record, "items")).reduce((sum, { quantity }) => sum + Number(quantity), 0);

/**
 * Counts where the goods are. In a restaurant, the kitchen's orders hold them, and the guests' payments are sales that
 * don't count.
 */
async function count(shop: BuyersShop) {
  const { sent, ofStore } = await shop.listOrders();
  const cooked = ofStore.filter((order) => isRestaurantOrder(order) && !isVoid(order));
  const held = countUnits([...sent.filter(holdsReservedStock), ...cooked]);
  const allSales = await shop.change((account) => account.list("sales").map(([, sale]) => sale));
  const sales = allSales.filter((sale) => !isRestaurantOrder(sale));
  // Counter sales carry an empty orderId and drop out here. For orders a, a and b, 3 sales less 2
  // different ids report 1 order sold twice.
  const soldOrders = sales.map(({ orderId }) => orderId).filter(Boolean);
  // With 12 lamps, an order for 3 leaves 9 on the shelf and 3 held. Once it is charged, the 3
  // count as sales, and the sum is still 12.
  const units = Number(await shop.readStock("lamp")) + held + countUnits(sales);
  return { units, ordersSoldTwice: soldOrders.length - new Set(soldOrders).size };
}

/** Returns what gateways hold for a restaurant, and the sum of its guests' payments in the books. */
async function countOnlineMoney(shop: BuyersShop): Promise<[held: number, booked: number]> {
  // Both lists are read in one change, so they show the same moment. A refund takes a session out
  // of "approved", so the guest's sale must be void by then for the sums to agree.
  const [sessions, sales] = await shop.change((account, root) => [
    root.find(SESSION_COLLECTION, { ...shop.place, status: "approved" }),
    account.list("sales").filter(([, sale]) => isRestaurantOrder(sale) && !isVoid(sale)),
  ]);
  const add = (records: [string, PlainRecord][]) => records.reduce((sum, [, { total }]) => sum + Number(total), 0);
  return [add(sessions), add(sales)];
}

/** Moves an order in the restaurant, whether or not that is possible. */
const moveInKitchen = (shop: BuyersShop, { pick }: Dice) => ({
  move: async () => {
    const { id: orderId } = pick((await shop.listOrders()).ofStore) ?? {};
    // "canceled" and "received" are listed twice, so each comes up in a quarter of the draws.
    const nextStatus = pick(["preparing", "ready", "served", "closed", "canceled", "canceled", "received", "received"]);
    await shop.callAsStore("restaurantOrderUpdateStatus", {
      orderId,
      nextStatus,
      reason: "Cambio",
      actionId: randomUUID(),
    });
  },
});

/**
 * The test compares stores by identity. A case with a copy of this object would skip the kitchen's
 * moves and the check of the money.
 */
const restaurant = { businessType: "restaurant", restaurant: { enabled: true } };

// The small stocks can run out, which brings in refused orders and late payments without goods. In
// the restaurant, even 160 deeds that took 3 lamps each would need only 480 of the 1_500.
test.each([
  { stock: 12, store: {} },
  { stock: 40, store: {} },
  { stock: 120, store: {} },
  // A kitchen also cooks dishes that are out of stock. There is enough here that this never happens.
  { stock: 1_500, store: restaurant },
])("whatever comes in whatever order, each of $stock units is somewhere once", async ({ stock, store }) => {
  const products = { lamp: { ...lamp, stock } };
  const shop = await openBuyersShop(backend, { email: `once-${stock}@quorvi.test`, products, store });
  const dice = createDice(stock);
  const kitchen = store === restaurant ? moveInKitchen(shop, dice) : {};
  const deeds = Object.entries({ ...listDeeds(shop, dice), ...kitchen });
  const done: string[] = [];
  for (let step = 0; step < 80; step++) {
    const together = [dice.pick(deeds), dice.pick(deeds)];
    // Many deeds make no sense at their moment and are refused, so a rejection doesn't fail the
    // test. A refused deed must still leave the count right.
    const results = await Promise.allSettled(together.map(([, run]) => run()));
    done.push(together.map(([name], place) => `${name} ${results[place]?.status}`).join(" + "));
    // Checking after each round limits the search to the two deeds just run. The message adds the
    // three rounds before, with lines such as "gateway fulfilled + charge rejected".
    expect(await count(shop), done.slice(-4).join("\n")).toEqual({ units: stock, ordersSoldTwice: 0 });
    if (store !== restaurant) continue;
    const [held, booked] = await countOnlineMoney(shop);
    expect(booked, done.slice(-4).join("\n")).toBe(held);
  }
});
