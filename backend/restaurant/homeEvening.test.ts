/*
 * Plays seeded random evenings in a restaurant that delivers, and checks after each deed that
 * guests read the truth about their orders. Staff and guests go through the same server functions,
 * while a NotedOrder per guest keeps what ought to have happened, worked out independently of the
 * account the server stores. A deed changes these notes when the server has accepted it, so a
 * refused request must leave the guest's view as it was. After each deed compare asks the two
 * tracking functions about each order. The first difference ends the evening and is returned with
 * the story of requests that led to it.
 */
import { expect, test } from "vitest";
import type { CheckoutPaymentMethod, CheckoutStartResult } from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { sum } from "../../src/core/rules/rounding";
import { SeededChoice } from "../../src/core/runtime/testing/seededChoice";
import type { RestaurantAccount } from "../../src/restaurant/account/restaurantAccount";
import { Database } from "../database";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { catalogCheckoutFunctions } from "../functions/catalogCheckout";
import { catalogPaymentSettingsFunctions } from "../functions/catalogPaymentSettings";
import { orderTrackingFunctions } from "../functions/orderTracking";
import { restaurantAccountFunctions } from "../functions/restaurantAccounts";
import { restaurantDeliveryFunctions } from "../functions/restaurantDelivery";
import { restaurantOrderFunctions } from "../functions/restaurantOrders";
import { readNumber, readRecords, readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { bankAccount } from "../testing/buyersShop";
import { callFrom } from "../testing/callFrom";
import { ORDERS } from "./restaurantOrders";

const functions = {
  ...catalogCheckoutFunctions,
  ...catalogPaymentSettingsFunctions,
  ...orderTrackingFunctions,
  ...restaurantAccountFunctions,
  ...restaurantDeliveryFunctions,
  ...restaurantOrderFunctions,
};
/**
 * Staff requests carry these ids, and the public catalog "brasa" is stored with them, so guests
 * who know just the catalog reach the same store.
 */
const place = { ownerUid: "ana", storeId: "s1" };
const menu = { soup: 18_000, fish: 33_333, cake: 9_001 };
const address = "Calle 60 # 13-20";

/** What a guest has ordered from home, and what became of it. */
interface NotedOrder {
  id: string;
  /** The names with which the guest's phone asks about the order. */
  reference: { sessionId: string; accessToken: string };
  /**
   * By the id of the line, with the price that the server stored. Corrections change the quantity
   * here.
   */
  lines: Map<string, { price: number; quantity: number }>;
  deliveryFee: number;
  /**
   * The discount that was accepted last. A new one replaces it and isn't added to it.
   */
  discount: number;
  /**
   * Becomes true by cancelling, and also by correcting the last dish to 0. The lines are kept, so
   * that a reopened order has its total again.
   */
  isVoid: boolean;
  /** What is left of each payment, by its sale. */
  payments: Map<string, number>;
}

/**
 * Each evening gets a database of its own, so orders and stock of one seed can't influence
 * another.
 */
async function openRestaurant(): Promise<Database> {
  const database = await Database.open();
  const location = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
  const restaurant = { enabled: true, location, deliveryPricing: { enabled: true } };
  await database.change((draft) => {
    const [account, root] = [new PlainDocuments(draft, accountDataPath("ana")), new PlainDocuments(draft, "")];
    account.set("stores", "s1", { name: "La Brasa", businessType: "restaurant", restaurant });
    for (const [id, price] of Object.entries(menu)) {
      // An evening has at most 26 orders of a few portions each, so 900 of a dish outlast it and
      // no order fails for want of stock.
      account.set("inventory", id, { storeId: "s1", name: id, price, stock: 900 });
    }
    root.set("public_catalogs", "brasa", place);
  });
  return database;
}

/** Plays an evening at random. Returns what guests read that isn't so, and how it came to that. */
async function playEvening(seed: number): Promise<string[]> {
  const database = await openRestaurant();
  // The same seed makes the same choices, so an evening that fails can be played again by its
  // number.
  const choice = new SeededChoice(seed);
  // The index of an order is also the number of its guest, from which the token, phone and caller
  // are derived. Orders may be appended but not removed or moved.
  const orders: NotedOrder[] = [];
  const story: string[] = [];
  const askAsStaff = (name: string, request: PlainRecord) => {
    // tryTo lengthens the story before it asks, so each attempted change gets ids of its own and
    // isn't taken for a repetition of an earlier one.
    const ids = { actionId: `action-${story.length}`, idempotencyKey: `action-${story.length}` };
    const owner = { database, functions, caller: { uid: "ana", provider: "google.com" } } as const;
    return callFrom("", owner, name, { ...place, ...ids, ...request });
  };
  /** Returns undefined if it is refused, which is up to the functions' own tests. */
  const tryTo = async (name: string, request: PlainRecord): Promise<PlainRecord | undefined> => {
    // Noted before the call, so that the story also shows requests that were refused.
    story.push(`${name} ${JSON.stringify(request)}`);
    return askAsStaff(name, request).catch((error) => {
      // Just a ServiceError counts as a refusal. Any other error is thrown on and fails the test.
      if (!(error instanceof ServiceError)) throw error;
      return undefined;
    });
  };
  const askAsGuest = (guest: number, name: string, request: PlainRecord) =>
    callFrom(`10.0.${guest}.1`, { database, functions }, name, { catalogId: "brasa", ...request });
  const readOrder = async (id: string): Promise<PlainRecord> =>
    (await database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).get(ORDERS, id))) ?? {};

  // Has to come before the first order, as guests choose among the payment methods that the
  // checkout then offers.
  await askAsStaff("catalogPaymentSaveSettings", { settings: { checkoutEnabled: true, transferEnabled: true } });
  await askAsStaff("catalogPaymentSaveBankAccount", { account: bankAccount });

  // Goes the way of a guest's phone, where each answer feeds the next request: the location goes
  // into the delivery quote, its id into the checkout quote, and a method from there into the
  // start of the checkout.
  async function orderFromHome(): Promise<void> {
    const guest = orders.length;
    const ask = (name: string, request: PlainRecord) => askAsGuest(guest, name, request);
    // Two equal picks become one item, so an order has one or two different dishes.
    const dishes = new Set([choice.of(Object.keys(menu)), choice.of(Object.keys(menu))]);
    const items = [...dishes].map((productId) => ({ productId, quantity: 1 + choice.number(3) }));
    const { location } = await ask("restaurantDeliveryGeocode", { address });
    const { quoteId, deliveryFee } = await ask("restaurantDeliveryQuote", { items, address, location });
    const order = { items, delivery: { mode: "shipping", restaurantDeliveryQuoteId: quoteId } };
    const { methods } = await ask("catalogCheckoutQuote", order);
    const method = choice.of(methods as CheckoutPaymentMethod[]);
    story.push(`guest ${guest} orders ${JSON.stringify(items)}, ${method.label}`);
    // Fills the guest's number up to 64 characters. Tokens thus differ between guests but are the
    // same each time a seed is played.
    const accessToken = String(guest).padStart(64, "5e");
    const { session } = (await ask("catalogCheckoutStart", {
      ...order,
      methodId: method.id,
      customer: { name: "Eva Ruiz", phone: `30012345${10 + guest}`, address },
      idempotencyKey: `guest-${guest}-order`,
      trackingAccessToken: accessToken,
    })) as unknown as CheckoutStartResult;
    // Line ids come from the stored order because the staff's corrections name a line by them.
    const lines = readRecords(await readOrder(session.orderId), "items").map(
      (line) =>
        [
          readText(line, "lineId"),
          { price: readNumber(line, "price"), quantity: readNumber(line, "quantity") },
        ] as const,
    );
    orders.push({
      id: session.orderId,
      reference: { sessionId: session.id, accessToken },
      lines: new Map(lines),
      deliveryFee: Number(deliveryFee),
      discount: 0,
      isVoid: false,
      payments: new Map(),
    });
  }

  // Each deed is given an order at random, which orderFromHome ignores. The others send their
  // request through tryTo and touch the notes after it was accepted.
  const deeds: ((order: NotedOrder) => Promise<unknown>)[] = [
    orderFromHome,
    /** A dish has run out, or the guest has called and wants more of it. */
    async function correct(order) {
      const [lineId, line] = choice.of([...order.lines]);
      // With 0 the dish is taken off the order.
      const quantity = choice.number(4);
      const correction = { orderId: order.id, lineId, quantity, reason: "Se acabó" };
      if (!(await tryTo("restaurantStaffCorrectOrder", correction))) return;
      // With soup and fish on the order, 0 for fish deletes its line. A further 0 for soup voids
      // the order and leaves soup in the notes with its old quantity, so lines is never empty and
      // can be picked from again.
      if (quantity > 0) line.quantity = quantity;
      else if (order.lines.size > 1) order.lines.delete(lineId);
      else order.isVoid = true;
    },
    async function voidOrReopen(order) {
      const nextStatus = order.isVoid ? "received" : "canceled";
      const moved = await tryTo("restaurantOrderUpdateStatus", { orderId: order.id, nextStatus, reason: "Error" });
      if (moved) order.isVoid = nextStatus === "canceled";
    },
    async function pay(order) {
      // The balance is read from the stored account and not from the notes, as a waiter would see
      // it. What compare expects stays independent of it.
      const { checks } = (await readOrder(order.id)).account as RestaurantAccount;
      const { id: checkId, balanceDue } = checks[0] ?? {};
      // Pays the whole balance two times out of three and otherwise a third, rounded up to whole
      // pesos: of 27,001 it pays 9,001.
      const amount = Math.ceil(Number(balanceDue) / choice.of([1, 1, 3]));
      const breakdown = [{ method: choice.of(["cash", "transfer"]), amount }];
      const paid = await tryTo("restaurantAccountRecordPayment", { orderId: order.id, checkId, breakdown });
      if (paid) order.payments.set(readText(paid, "saleId"), amount);
    },
    async function giveBack(order) {
      // Takes the payment noted last. Without one, the empty id and the amount 0 are sent, and the
      // answer decides.
      const [saleId, amount] = [...order.payments].at(-1) ?? ["", 0];
      const reversal = { paymentId: saleId.replace("restaurant-", ""), amount, reason: "Error" };
      if (await tryTo("restaurantAccountReversePayment", { orderId: order.id, ...reversal })) {
        // The entry stays in its place with 0, so giving back again asks for the same sale and
        // doesn't move on to an earlier payment.
        order.payments.set(saleId, 0);
      }
    },
    async function giveDiscount(order) {
      const division = { strategy: "shared", targets: [], lineAssignments: [], reason: "Cortesía" };
      // A discount of 0 takes back one that was given before.
      const discountAmount = choice.of([0, 2_000]);
      const request = { orderId: order.id, ...division, discountAmount, chargeAmount: 0 };
      if (await tryTo("restaurantAccountConfigure", request)) order.discount = discountAmount;
    },
  ];

  /** Compares what a guest's phone shows with what was noted. */
  async function compare(order: NotedOrder, guest: number): Promise<string[]> {
    const { reference, lines, deliveryFee, discount, isVoid } = order;
    const paid = sum([...order.payments.values()]);
    const total = sum([...lines.values()].map(({ price, quantity }) => price * quantity)) + deliveryFee;
    // Two soups at 18,000 and a delivery fee of 5,000 make 41,000. After a discount of 2,000 and a
    // payment of 13,667, 25,333 are due. Where a dish is removed after it was paid, the difference
    // may be negative, and the guest is asked for 0.
    const due = isVoid ? 0 : Math.max(0, total - discount - paid);
    const found = await askAsGuest(guest, "catalogOrderTrackingRemembered", { references: [reference] });
    const [tracked] = found.orders as TrackedOrder[];
    const answer = (await askAsGuest(guest, "catalogCheckoutStatus", reference)) as unknown as CheckoutStartResult;
    // Pairs what was read with what happened. A tracked order without a transfer names no amount,
    // so that row compares the due amount with itself, and the total of a void order is likewise
    // left uncompared. Money counts as paid in vain just where the order is void.
    const facts: Record<string, [read: unknown, happened: unknown]> = {
      "asked for": [(answer.transfer ?? answer.cashOnDelivery)?.total ?? 0, due],
      "asked for in the order": [tracked?.transfer?.total ?? due, due],
      "is cancelled": [tracked?.statusId === "canceled", isVoid],
      "payment is cancelled": [answer.session.status === "cancelled", isVoid],
      total: [isVoid ? total : tracked?.total, total],
      "paid in vain": [tracked?.paidAmount, isVoid ? paid : 0],
    };
    // Compares with !==, so the values must be plain ones, and an order missing from the answer
    // shows up as undefined.
    return Object.entries(facts)
      .filter(([, [read, happened]]) => read !== happened)
      .map(([name, [read, happened]]) => `guest ${guest}, ${name}: ${read}, and not ${happened}`);
  }

  // The loop picks from the orders even for a deed that ignores its order, so there must be one
  // before it starts.
  await orderFromHome();
  for (let count = 0; count < 25; count++) {
    await choice.of(deeds)(choice.of(orders));
    // Asks for all guests and not just the one concerned, which also reveals a deed that changes
    // somebody else's order.
    const differences = (await Promise.all(orders.map(compare))).flat();
    if (differences.length > 0) return [...differences, ...story];
  }
  await database.close();
  return [];
}

test.each([1, 2, 3, 4])(
  "whatever the restaurant changes, guests at home read what they still have to pay for their order (evening %i)",
  async (seed) => {
    expect(await playEvening(seed)).toEqual([]);
  },
);
