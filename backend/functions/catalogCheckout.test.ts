/*
 * Runs the catalog checkout from a buyer's quote to the store's sale, calling backend functions by
 * name and then reading stock and orders back. The tests share one backend and its database, so
 * each opens a shop under its own email and counts stock from the same starting numbers. An order
 * goes through `start`, which asks `quote` for the payment method's id, sends the order and hands
 * back a `send` that repeats it under the same key. Money from a gateway is played by calling
 * `settlePayment` on the database, and time by sweeping with a later moment or by moving `Date`.
 */
import { randomUUID } from "node:crypto";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { SURCHARGE_ACKNOWLEDGEMENT_VERSION } from "../../src/catalog/payments/checkoutSettings";
import type {
  CheckoutPaymentMethod,
  CheckoutQuoteAnswer,
  CheckoutStartResult,
  ShippingOptionsAnswer,
} from "../../src/catalog/storefront/checkout/checkoutRecords";
import type { TrackedOrder } from "../../src/catalog/storefront/tracking/trackedOrder";
import { buildCatalogOrderCustomerSnapshot } from "../../src/customers/buyer";
import { changeAsInCloud } from "../asInCloud";
import { endAllOverduePayments, settlePayment } from "../catalogCheckout/gatewayPayments";
import { GATEWAY_PATH } from "../catalogPayments/played/sampleGateways";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { type BuyersShop, openBuyersShop } from "../testing/buyersShop";
import { switchesOf } from "../testing/switches";

let backend: Backend;
// Port 0 lets the system pick a free port, so runs side by side don't collide. What a test writes
// stays in this database for the tests after it.
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());
// Two tests move `Date` and don't put it back themselves. Doing it here also covers a test that
// fails halfway, which would otherwise leave the later ones in the future.
afterEach(() => void vi.useRealTimers());

/**
 * The prices lie on either side of the 60,000 minimum for payment at the door, so a lamp can be
 * collected there and a soap can't. Stock assertions below count from these 3 and 5 units.
 */
const lamp = { name: "Lámpara", price: 80_000, stock: 3 };
const soap = { name: "Jabón", price: 5_000, stock: 5 };
/**
 * The two-word name and the full document matter: the parcel test shows that "Eva" alone or the
 * document "0" is refused for a shipped order. The city and its code belong together here, and
 * that test pulls them apart on purpose.
 */
const customer = {
  id: "f1",
  name: "Eva Ruiz",
  phone: "300 123 4567",
  document: "52.418.830",
  address: "Calle 9 # 3-21",
  answers: [],
  city: "CALI",
  department: "VALLE DEL CAUCA",
  localityCode: "76001000",
};
/**
 * 64 hexadecimal characters, which `start` sends unless a test gives another. Whoever sends it
 * later with a session counts as the device that ordered, so a test that plays a stranger must use
 * a different one.
 */
const accessToken = "5e".repeat(32);
/**
 * Returns an object with `items` and not a bare line, so that it can be spread into a request and
 * replace the cart of an earlier spread.
 */
const buy = (productId: string, quantity = 1) => ({ items: [{ productId, quantity, catalogMode: "retail" }] });
const pickup = { mode: "pickup" };

const openShop = (email: string, store: PlainRecord = {}) =>
  openBuyersShop(backend, { email, store, products: { lamp, soap } });

/**
 * The cast hides a method that isn't offered. In that case the result is undefined, and `start`
 * fails as soon as it takes the id from it.
 */
const findMethod = (methods: CheckoutPaymentMethod[], provider: string) =>
  methods.find((method) => method.provider === provider) as CheckoutPaymentMethod;

/**
 * Pickup is only the default: the request is spread after it, so a test that sends its own
 * `delivery` replaces it. The whole request goes along, customer and shown total included.
 */
async function quote({ ask }: BuyersShop, request: object, provider: string) {
  const { methods } = await ask<CheckoutQuoteAnswer>("catalogCheckoutQuote", { delivery: pickup, ...request });
  return findMethod(methods, provider);
}

/**
 * Two calls are made here, so a rejection of `start` can come from the quote as well as from the
 * order itself. The key is made once per `start`: each `send` repeats it, while another `start`
 * with the same cart is a separate attempt.
 */
async function start(shop: BuyersShop, provider: string, request: object) {
  const { id: methodId } = await quote(shop, request, provider);
  const confirmed = { methodId, delivery: pickup, customer, idempotencyKey: randomUUID() };
  // The order of the spreads decides who wins: the defaults first, then the request of `start`,
  // then the changes of this one sending. The method's id stays the one that was quoted at first,
  // even when a change brings another cart.
  const send = (changes: object = {}) =>
    shop.ask<CheckoutStartResult>("catalogCheckoutStart", {
      ...confirmed,
      trackingAccessToken: accessToken,
      returnUrl: "",
      ...request,
      ...changes,
    });
  return { send, answer: await send() };
}

test("a transfer is to the store's account, at the store's price, and is the same order however often it is sent", async () => {
  const shop = await openShop("checkout-transfer@quorvi.test");
  // The buyer's page claims a total and a price of 1. The answer must still be 2 × 5,000 = 10,000,
  // which shows that the amounts come from the store's records.
  const { send, answer } = await start(shop, "transfer", { ...buy("soap", 2), total: 1, price: 1 });
  expect(answer).toMatchObject({
    session: { status: "awaiting_transfer", total: 10_000 },
    transfer: { total: 10_000, accountNumber: expect.stringMatching(/^912/), paymentWindowMinutes: 60 },
  });
  // Sent twice at the same moment, as by an impatient buyer. Both answers must equal the first in
  // full, session id included.
  expect(await Promise.all([send(), send()])).toEqual([answer, answer]);
  const pause = (catalogPaused: boolean) => shop.change((account) => account.merge("stores", "s1", { catalogPaused }));
  await pause(true);
  // A pause closes the catalog to new orders, but this one exists already, so its answer is still
  // given. One soap instead of two is another cart, hence a new order, and that is refused.
  expect(await send()).toEqual(answer);
  await expect(send(buy("soap", 1))).rejects.toMatchObject({ code: "catalog_orders_closed" });
  await pause(false);
  // Four sendings have succeeded by now, yet only one order holds goods: 5 − 2 = 3.
  expect(await shop.readStock("soap")).toBe(3);
  expect((await shop.listOrders()).ofStore).toMatchObject([{ paymentStatus: "awaiting_manual_transfer" }]);

  // Somebody else who has the same key gets an order of their own.
  const stranger = await send({ trackingAccessToken: "a7".repeat(32), customer: { ...customer, name: "Otro" } });
  expect(stranger.session.id).not.toBe(answer.session.id);
  expect(await shop.readStock("soap")).toBe(1);
  // Gives the stranger's two soaps back, so the stock is 3 again. The counts below rely on it.
  await shop.callAsStore("catalogPaymentCancelTransfer", { sessionId: stranger.session.id });

  // The same key with another cart makes another order. With the same cart but another customer, the new order replaces
  // the first.
  const other = await send(buy("soap", 1));
  expect(other.session).toMatchObject({ total: 5_000 });
  expect(other.session.id).not.toBe(answer.session.id);
  const moved = await send({ customer: { ...customer, phone: "3119998877" } });
  expect(moved.session).toMatchObject({ total: 10_000, status: "awaiting_transfer" });
  // From 3 units, the order for one soap leaves 2. The changed customer's order takes two, but the
  // order it replaces returns two, so 2 remain. Without the replacement there wouldn't have been
  // enough.
  expect(await shop.readStock("soap")).toBe(2);
  // Asked without the access token, which is enough to read the session's status.
  const { session } = await shop.ask<CheckoutStartResult>("catalogCheckoutStatus", { sessionId: answer.session.id });
  expect(session.status).toBe("cancelled");
  const replaced = (await shop.listOrders()).sent.find(({ id }) => id === answer.session.orderId);
  // The order ended because the buyer sent it anew, so it must not read as the store's doing.
  expect(replaced).toMatchObject({ status: "cancelled", cancelledByStore: false });
});

test("a buyer who calls themselves as a customer of the owner's other store gets an id of their own", async () => {
  const shop = await openShop("checkout-ids@quorvi.test");
  await shop.change((account) => {
    // Both customers are in the same owner's account, but only "regular" belongs to s1, the store
    // that sells here. The buyer's page can send either id.
    account.set("customers", "neighbour", { storeId: "s2", name: "Rosa Gil" });
    account.set("customers", "regular", { storeId: "s1", name: "Eva Ruiz" });
  });
  const ids = ["neighbour", "regular", shop.formId];
  // One after another, each with a key of its own from `start`. That makes three separate orders
  // for one soap each, and the stock of 5 covers them.
  for (const id of ids) await start(shop, "transfer", { ...buy("soap"), customer: { ...customer, id } });
  const { sent } = await shop.listOrders();
  // A till chooses the customer's id in this way when it sells the order.
  const given = sent.map((order) => buildCatalogOrderCustomerSnapshot(null, order, "s1")?.id);
  expect(given).toEqual(expect.arrayContaining(["regular", shop.formId]));
  // Three ids for three orders: the buyer who claimed to be "neighbour" still has an order, only
  // under a different id.
  expect(given).toHaveLength(ids.length);
  expect(given).not.toContain("neighbour");
});

test("a page finds the order whose answer was lost by its secret; once the buyer has the goods, the same cart is a new one", async () => {
  const shop = await openShop("checkout-lost@quorvi.test");
  const mark = { trackingAccessToken: "7a".repeat(32) };
  const { send, answer } = await start(shop, "transfer", { ...buy("soap"), ...mark });
  const askStatus = (request: object) => shop.ask("catalogCheckoutStatus", request);
  const { session } = answer;
  // Hides the constant of the same name at the top. This order was placed with the secret in
  // `mark`, because `start` spreads the request after its default, so the shared one wouldn't find
  // it.
  const accessToken = mark.trackingAccessToken;
  // The secret alone finds the order and gives the full answer, transfer details included. With
  // the session's id but a wrong secret, only the session comes back, without the account to pay
  // to.
  expect(await askStatus({ accessToken })).toEqual(answer);
  expect(await askStatus({ accessToken, sessionId: session.id })).toEqual(answer);
  expect(await askStatus({ accessToken: "7b".repeat(32), sessionId: session.id })).toEqual({ session });
  const { sent } = await shop.listOrders();
  // The transfer's `orderId` is the number that people read, not the record's id, which is
  // `session.orderId`. Mixing them up breaks lookups, as the update below needs the record's id.
  expect(answer.transfer?.orderId).toBe(sent[0]?.orderNumber);

  await shop.change((account) => account.update("orders", session.orderId, { status: "delivered" }));
  await expect(askStatus({ accessToken })).rejects.toThrow("No encontramos este pago.");
  // The same key and the same cart would have returned the first answer a moment ago. After
  // delivery they mean that the buyer wants the goods once more.
  expect((await send()).session.id).not.toBe(session.id);
});

test("the device that ordered reads where to transfer for as long as the store waits, and nobody else does", async () => {
  const shop = await openShop("checkout-details@quorvi.test");
  const { answer } = await start(shop, "transfer", buy("soap"));
  const { session, transfer } = answer;
  // The check on the payment state runs at each reading, also the one after the payment window has
  // passed. An expired window therefore doesn't end the order: it is still waiting for its
  // transfer.
  const readOrder = async (name: string, request: object) => {
    const { orders } = await shop.ask<{ orders: TrackedOrder[] }>(`catalogOrderTracking${name}`, request);
    expect(orders).toMatchObject([{ total: 5_000, paymentState: "awaiting_transfer" }]);
    return orders[0];
  };
  const own = { references: [{ sessionId: session.id, accessToken }] };
  expect((await readOrder("Remembered", own))?.transfer).toEqual(transfer);
  // Whoever knows only the order's number can follow the order, but must not get the account
  // details. The property has to be absent, not just empty.
  expect(await readOrder("Search", { query: transfer?.orderId })).not.toHaveProperty("transfer");
  // One minute past the window of 60. Only `Date` is faked, because the requests to the backend
  // still need real timers to finish.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 61 * 60_000 });
  // Once expired, the account and its holder are blanked so that nobody pays late by mistake,
  // while the order's number stays for the buyer to refer to.
  const late = { isExpired: true, accountNumber: "", holderName: "", orderId: transfer?.orderId };
  expect((await readOrder("Remembered", own))?.transfer).toMatchObject(late);
  const again = await shop.ask("catalogCheckoutStatus", { sessionId: session.id, accessToken });
  expect(again).toMatchObject({ transfer: late });
});

test("a transfer's order that the store cancels like any other ends for its buyer and the tills, and returns its goods once", async () => {
  const shop = await openShop("checkout-voided@quorvi.test");
  const { answer } = await start(shop, "transfer", buy("soap", 2));
  const { orderId: id, id: sessionId } = answer.session;
  const release = { orderId: id, action: "release" };
  const releasing = shop.callAsStore("catalogPublicResolveOrderReservation", release);
  // A till can't free the goods while the transfer is undecided, so the reservation stays as it
  // was and the stock is still 5 − 2 = 3.
  await expect(releasing).rejects.toThrow("Decide primero sobre el pago de este pedido.");
  // This is the general way to change an order, and it brings its own stock change of +2. The
  // checkout must then close the buyer's side without returning the goods again: 3 + 2 = 5, and
  // not 7.
  await shop.callAsStore("inventoryCommitMutation", {
    idempotencyKey: randomUUID(),
    inventoryDeltas: [{ productId: "soap", stockDelta: 2 }],
    writes: [{ collectionName: "orders", id, mode: "update", data: { status: "canceled", cancelReason: "Se dañó" } }],
  });
  const { sent, ofStore } = await shop.listOrders();
  // The two records spell the state differently: "cancelled" in the buyer's order and "canceled"
  // in the store's. Code that compares them has to know which one it holds.
  expect(sent).toMatchObject([
    { status: "cancelled", cancelledByStore: true, inventoryReservationState: "released", paymentStatus: "cancelled" },
  ]);
  expect(ofStore).toMatchObject([{ status: "canceled", cancelReason: "Se dañó", paymentStatus: "cancelled" }]);
  expect(await shop.readStock("soap")).toBe(5);
  expect(await shop.ask("catalogCheckoutStatus", { sessionId })).toMatchObject({ session: { status: "cancelled" } });
});

test("nobody pays more than they have read, and what has become cheaper is cheaper", async () => {
  const shop = await openShop("checkout-dearer@quorvi.test");
  const setPrice = (price: number) => shop.change((account) => account.update("inventory", "soap", { price }));
  // The total that the buyer has read, 5,000, is taken before the price rises. Sending it with the
  // order is what lets the backend notice the difference.
  const { total: shownTotal } = await quote(shop, buy("soap"), "transfer");
  await setPrice(6_000);
  const order = { ...buy("soap"), shownTotal };
  // 6,000 is more than the 5,000 shown, so the order is refused before it takes any goods, and the
  // stock stays at 5.
  await expect(start(shop, "transfer", order)).rejects.toMatchObject({ code: "catalog_price_changed" });
  expect(await shop.readStock("soap")).toBe(5);
  const { send, answer } = await start(shop, "transfer", { ...order, shownTotal: 6_000 });
  await setPrice(4_000);
  // The answer was lost, and the buyer reads the new price before trying again.
  const cheaper = await send({ shownTotal: 4_000 });
  expect([answer, cheaper]).toMatchObject([{ session: { total: 6_000 } }, { session: { total: 4_000 } }]);
  expect(await shop.readStock("soap")).toBe(4);
});

/**
 * Passes a moment that lies ahead instead of moving the clock, so sessions and quotes made
 * afterwards still carry the real time. The sweep covers the whole database, including shops that
 * earlier tests left behind.
 */
const expireAll = (minutes: number) =>
  endAllOverduePayments(changeAsInCloud(backend.database), new Date(Date.now() + minutes * 60_000).toISOString());

test("of two buyers who want the last unit one has it, and the other reads why not", async () => {
  const shop = await openShop("checkout-last@quorvi.test");
  const { id: methodId } = await quote(shop, buy("lamp", 3), "transfer");
  // Doesn't use `start`, because the method is quoted once and both orders must leave together.
  // Each call makes its own key; with a shared one the second would be a repetition and not a
  // rival.
  const order = () =>
    shop.ask("catalogCheckoutStart", {
      ...buy("lamp", 3),
      methodId,
      customer,
      delivery: pickup,
      idempotencyKey: randomUUID(),
      trackingAccessToken: accessToken,
    });
  const results = await Promise.allSettled([order(), order()]);
  // Sorted, since either of the two may win. The loser's message names the product, and the stock
  // ends at 0 rather than −3.
  expect(results.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected"]);
  expect(results.find(({ status }) => status === "rejected")).toMatchObject({
    reason: { message: "Lámpara está agotado.", code: "catalog_stock_unavailable" },
  });
  expect(await shop.readStock("lamp")).toBe(0);
});

test("a store whose records are broken keeps no other store's goods from returning to the shelf", async () => {
  const [broken, sound] = [await openShop("checkout-broken@quorvi.test"), await openShop("checkout-sound@quorvi.test")];
  for (const shop of [broken, sound]) await start(shop, "wompi", buy("lamp", 2));
  const [order] = (await broken.listOrders()).sent;
  // Writes to the shared collection of public orders through `root`, past the checkout's own
  // functions, which is how a record can get into a state that they wouldn't accept.
  const writeItems = (items: unknown) =>
    broken.change((_, root) => root.update("public_catalog_orders", String(order?.id), { items }));
  // Five units served out of two ordered can't be right, so returning the goods of this order
  // fails.
  await writeItems([{ productId: "lamp", quantity: 2, servedUnits: 5 }]);
  // Keeps the expected error out of the test's output and counts it. Exactly one report is
  // allowed: the failure has to be told, and no other shop may fail in the same sweep.
  const report = vi.spyOn(console, "error").mockReturnValue();
  await expireAll(31);
  expect(report).toHaveBeenCalledOnce();
  report.mockRestore();
  // The sound shop's lamps are back, 1 + 2 = 3, although the same sweep failed for its neighbour.
  expect(await sound.readStock("lamp")).toBe(3);
  await writeItems(order?.items);
  // The failed order wasn't given up: once its items are restored, a later sweep returns its goods
  // too.
  await expireAll(41);
  expect(await broken.readStock("lamp")).toBe(3);
});

test("what a gateway doesn't take in time returns to the shelf; late money buys it again, or is to be returned", async () => {
  const shop = await openShop("checkout-gateway@quorvi.test");
  const { answer } = await start(shop, "wompi", buy("lamp", 2));
  expect(answer.session).toMatchObject({ status: "pending_gateway", total: 160_000, checkout: { type: "redirect" } });
  // Until the gateway reports the money, the order exists only on the buyer's side, and the
  // store's own list stays empty.
  expect(await shop.listOrders()).toMatchObject({ sent: [{ status: "awaiting_payment" }], ofStore: [] });
  const { id: sessionId } = answer.session;
  // A sweep at 29 minutes must leave the two lamps reserved and one at 31 must free them, so the
  // limit lies between these.
  await expireAll(29);
  expect(await shop.readStock("lamp")).toBe(1);
  // Two sweeps at once must return the goods a single time: 1 + 2 = 3, and not 5.
  await Promise.all([expireAll(31), expireAll(31)]);
  expect(await shop.readStock("lamp")).toBe(3);

  const pay = (amount = 160_000) =>
    backend.database.change((draft) =>
      settlePayment(draft, { sessionId, outcome: "approved", amount, feeAmount: 900 }),
    );
  // A payment of another amount is refused as a whole, so the right one can still be settled
  // afterwards.
  await expect(pay(1_000)).rejects.toThrow("El valor pagado no es el del pedido.");
  // The other phone makes this a different buyer. It takes two of the three lamps, so the late
  // payment for two finds only one left.
  await start(shop, "transfer", { ...buy("lamp", 2), customer: { ...customer, phone: "3119998877" } });
  expect(await pay()).toMatchObject({ status: "approved" });
  // A gateway may report the same payment again. The stock of 1 and the two orders below show that
  // the second report changes nothing.
  await pay();
  expect(await shop.readStock("lamp")).toBe(1);
  const { ofStore } = await shop.listOrders();
  expect(ofStore).toHaveLength(2);
  // The money is real even if the goods are gone, so the store gets the order with a state that
  // tells it to act. The net amount is 160,000 − 900 = 159,100.
  expect(ofStore.find(({ source }) => source === "catalog_payment")).toMatchObject({
    status: "stock_unavailable",
    catalogPayment: { feeAmount: 900, netAmount: 159_100 },
  });
});

test("who left the gateway and ordered the same in another way gets it once, and the first payment back", async () => {
  const shop = await openShop("checkout-twice@quorvi.test");
  const settle = (sessionId: string) =>
    backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: "approved" }));
  // Orders and then cancels, which puts the lamps back on the shelf. The session stays known to
  // the gateway, so it can still be settled later.
  const leaveGateway = async (quantity: number) => {
    const { session } = (await start(shop, "wompi", buy("lamp", quantity))).answer;
    await shop.ask("catalogCheckoutCancel", { sessionId: session.id, accessToken });
    return session;
  };
  const left = await leaveGateway(1);
  const page = `${backend.url}${GATEWAY_PATH}/${left.id}`;
  expect(await (await fetch(page)).text()).toContain("Este pago fue cancelado.");
  const { session } = (await start(shop, "transfer", buy("lamp"))).answer;
  // The payment that the buyer had abandoned arrives after all. The stock stays at 3 − 1 = 2,
  // because the transfer's order already has the lamp.
  await settle(left.id);
  expect(await shop.readStock("lamp")).toBe(2);
  const { ofStore } = await shop.listOrders();
  const states = Object.fromEntries(ofStore.map(({ id, status }) => [id, status]));
  expect(states).toEqual({ [left.orderId]: "repeated", [session.orderId]: "pending_confirmation" });
  const askStatus = ({ id }: { id: string }) => shop.ask("catalogCheckoutStatus", { sessionId: id, accessToken });
  // The session is approved, since the money did arrive, and marked besides as paid in vain, so
  // that the buyer's page can tell the two apart.
  expect(await askStatus(left)).toMatchObject({ session: { status: "approved", isPaidInVain: true } });
  const refund = await shop.callAsStore("catalogPaymentRejectPaidOrder", { sessionId: left.id });
  expect(refund).toMatchObject({ order: { status: "canceled", paymentStatus: "refunded" } });
  // The repeated order never held a lamp, so refunding it must not add one.
  expect(await shop.readStock("lamp")).toBe(2);

  // Both orders are at a gateway. The one that is paid first counts, even though the buyer had abandoned it.
  const first = await leaveGateway(2);
  const second = (await start(shop, "wompi", buy("lamp", 2))).answer.session;
  await settle(first.id);
  await settle(second.id);
  // The list still holds the two orders from the first half of this test, so only the new pair is
  // kept.
  const paid = (await shop.listOrders()).ofStore.filter(({ id }) => id === first.orderId || id === second.orderId);
  expect(paid).toHaveLength(2);
  expect(await askStatus(first)).not.toHaveProperty("session.isPaidInVain");
  expect(paid).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ id: first.orderId, status: "pending_confirmation" }),
      expect.objectContaining({ id: second.orderId, status: "repeated" }),
    ]),
  );
  // Two payments of two lamps each came in, but only one pair left the shelf: 2 − 2 = 0.
  expect(await shop.readStock("lamp")).toBe(0);
});

test("late money still buys what the buyer has ordered before as well, whatever the store does with that order", async () => {
  const shop = await openShop("checkout-regular@quorvi.test");
  // Placed before the gateway's order, where the test above places its transfer after leaving the
  // gateway. This order of events is what makes them two purchases and not one repeated.
  const { session: earlier } = (await start(shop, "transfer", buy("lamp"))).answer;
  const { session } = (await start(shop, "wompi", buy("lamp"))).answer;
  await shop.callAsStore("catalogPaymentConfirmTransfer", { sessionId: earlier.id });
  await expireAll(31);
  await backend.database.change((draft) => settlePayment(draft, { sessionId: session.id, outcome: "approved" }));
  const paid = (await shop.listOrders()).ofStore.find(({ id }) => id === session.orderId);
  expect(paid).toMatchObject({ status: "pending_confirmation" });
  // Both orders take a lamp, 3 − 2 = 1; the sweep returns the unpaid one, making 2; the late money
  // takes it again, leaving 1.
  expect(await shop.readStock("lamp")).toBe(1);
});

test("a gateway that doesn't open holds none of the goods, and the buyer reads what else they can do", async () => {
  const shop = await openShop("checkout-silent@quorvi.test");
  // Makes the next checkout call meet a gateway that doesn't answer. The second order below goes
  // through without resetting anything, so the choice holds for one call.
  await switchesOf(backend).chooseOutcome({ functionName: "catalogCheckoutStart", outcome: "silent" });
  await expect(start(shop, "wompi", buy("lamp"))).rejects.toThrow("elige otro medio de pago");
  expect(await shop.readStock("lamp")).toBe(3);
  expect((await start(shop, "wompi", buy("lamp"))).answer.session).toMatchObject({ status: "pending_gateway" });
});

test("who pays online hands the order to the store, and who can't open the gateway gives the goods back", async () => {
  const shop = await openShop("checkout-paid@quorvi.test");
  const [paid, unopened] = [await start(shop, "wompi", buy("soap")), await start(shop, "wompi", buy("lamp"))];
  const { id: sessionId } = unopened.answer.session;
  // A session's id isn't enough to cancel: the secret of the device that ordered must match, or
  // the payment is reported as not found.
  await expect(shop.ask("catalogCheckoutCancel", { sessionId, accessToken: "0" })).rejects.toThrow("No encontramos");
  await shop.ask("catalogCheckoutCancel", { sessionId, accessToken });
  expect(await shop.readStock("lamp")).toBe(3);
  // While the buyer is at the gateway, no till can put the order aside and sell its goods.
  const release = { orderId: paid.answer.session.orderId, action: "release" };
  const releasing = shop.callAsStore("catalogPublicResolveOrderReservation", release);
  await expect(releasing).rejects.toThrow("Decide primero sobre el pago de este pedido.");
  await backend.database.change((draft) =>
    settlePayment(draft, { sessionId: paid.answer.session.id, outcome: "approved" }),
  );
  expect((await shop.listOrders()).ofStore).toMatchObject([
    { status: "pending_confirmation", paymentStatus: "paid_pending_confirmation", total: 5_000 },
  ]);
  const payment = { sessionId: paid.answer.session.id };
  // Only this confirmation turns the paid order into a sale, which is when `saleId` appears.
  expect(await shop.callAsStore("catalogPaymentConfirmPaidOrder", payment)).toMatchObject({
    order: { paymentStatus: "paid", saleId: expect.any(String) },
  });
});

test.each(["declined", "failed", "refunded", "chargeback"] as const)(
  "a gateway that says %s puts the goods back, and the order is over",
  async (outcome) => {
    const shop = await openShop(`checkout-${outcome}@quorvi.test`);
    const { answer } = await start(shop, "wompi", buy("lamp"));
    const { id: sessionId } = answer.session;
    const settle = (said: typeof outcome | "approved") =>
      backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: said }));
    const isTakenBack = outcome === "refunded" || outcome === "chargeback";
    // Money can only be taken back after it was received, so these two outcomes first need an
    // approval. A declined or failed payment comes straight from the waiting state.
    if (isTakenBack) await settle("approved");
    await settle(outcome);
    // Repeated on purpose: the goods must return once, giving 3 lamps and not 4.
    await settle(outcome);
    expect(await shop.readStock("lamp")).toBe(3);
    expect((await shop.ask<CheckoutStartResult>("catalogCheckoutStatus", { sessionId })).session.status).toBe(outcome);
    const { sent, ofStore } = await shop.listOrders();
    expect(sent).toMatchObject([{ status: "cancelled", inventoryReservationState: "released" }]);
    // An order that was never paid never reached the store, so its list must be empty. One that
    // was paid stays there, canceled, with the outcome as its payment status.
    expect(ofStore).toMatchObject(isTakenBack ? [{ status: "canceled", paymentStatus: outcome }] : []);
  },
);

test("a restaurant brings the order for the price that it has bound itself to, to the address of that price", async () => {
  const location = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
  const restaurant = { enabled: true, location, deliveryPricing: { enabled: true } };
  const shop = await openShop("checkout-restaurant@quorvi.test", { businessType: "restaurant", restaurant });
  // Turns off online payments, yet the order below still goes through, because it is paid at the
  // door.
  await shop.saveSettings({ checkoutEnabled: false });
  const place = { address: "Calle 45 # 13-20", addressReference: "Torre 2", location };
  const { quoteId } = await shop.ask<{ quoteId: string }>("restaurantDeliveryQuote", { ...buy("soap", 2), ...place });
  const order = (quantity: number, restaurantDeliveryQuoteId: string) =>
    start(shop, "cashondelivery", {
      ...buy("soap", quantity),
      delivery: { mode: "shipping", restaurantDeliveryQuoteId },
    });
  // An unknown quote, no quote at all, and a real quote for two soaps used for one. The price of a
  // delivery holds only for the cart it was given for.
  for (const refused of [order(2, "q2"), order(2, ""), order(1, quoteId)]) {
    await expect(refused).rejects.toMatchObject({ code: "catalog_delivery_unavailable" });
  }
  // 2 × 5,000 for the soaps and 4,000 for the delivery make 14,000.
  expect((await order(2, quoteId)).answer).toMatchObject({ cashOnDelivery: { shipping: 4_000, total: 14_000 } });
  // The order takes its address from the delivery quote and not from the customer, who sends
  // another one. Otherwise a buyer could pay for a near place and have the food brought to a far
  // one.
  expect((await shop.listOrders()).sent).toMatchObject([
    { customerSnapshot: { address: place.address, city: "" }, orderNote: expect.stringContaining("Torre 2") },
  ]);
});

test("a restaurant that doesn't price its deliveries leaves them to carriers", async () => {
  const store = { businessType: "restaurant", restaurant: { enabled: true } };
  const shop = await openShop("checkout-carried-meals@quorvi.test", store);
  const request = { ...buy("lamp"), customer };
  const { quoteId, options } = await shop.ask<ShippingOptionsAnswer>("catalogCheckoutShippingOptions", request);
  const delivery = { mode: "shipping", shippingQuoteId: quoteId, shippingOptionId: options[0]?.id };
  const shipping = options[0]?.estimatedPrice;
  // The price of the carrier's option must come back unchanged as the shipping of the quote.
  expect(await quote(shop, { ...request, delivery }, "transfer")).toMatchObject({ shipping });
});

test("a surcharge is added where the store agreed to tell of it, and nowhere else", async () => {
  const shop = await openShop("checkout-surcharge@quorvi.test");
  const surcharge = { enabled: true, basisPoints: 250, fixedCop: 700 };
  const agreed = { acknowledgementAccepted: true, acknowledgementVersion: SURCHARGE_ACKNOWLEDGEMENT_VERSION };
  await shop.saveSettings({ adjustments: { wompi: { ...surcharge, ...agreed } } });
  // 250 basis points are 2.5 %, so 80,000 gives 2,000, and the fixed 700 makes 2,700. The setting
  // is stored per provider, which is why the transfer stays at 80,000.
  const prices = { subtotal: 80_000, adjustmentAmount: 2_700, total: 82_700 };
  expect(await quote(shop, buy("lamp"), "wompi")).toMatchObject(prices);
  expect(await quote(shop, buy("lamp"), "transfer")).toMatchObject({ adjustmentAmount: 0, total: 80_000 });
  const { answer } = await start(shop, "wompi", buy("lamp"));
  expect(answer.session.total).toBe(82_700);
});

test("an order in dollars costs the same cents in its quote, at the gateway, in the store's order and in its sale", async () => {
  const campaign = { id: "spring", name: "Primavera", percentage: 15, status: "active", channels: { catalog: true } };
  const dollars = { currencyCode: "USD", currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 };
  const products = { mug: { name: "Taza", price: 12.5, stock: 9 }, spoon: { name: "Cuchara", price: 0.1, stock: 9 } };
  const store = { ...dollars, promotionCampaigns: [campaign] };
  const shop = await openBuyersShop(backend, { email: "checkout-dollars@quorvi.test", store, products });
  const surcharge = { enabled: true, acknowledgementAccepted: true, basisPoints: 250, fixedCop: 700 };
  const agreed = { ...surcharge, acknowledgementVersion: SURCHARGE_ACKNOWLEDGEMENT_VERSION };
  await shop.saveSettings({ adjustments: { wompi: agreed } });
  const items = [...buy("mug", 3).items, ...buy("spoon").items];

  // 3 × (12,50 − 1,88) + (0,10 − 0,02)
  expect(await quote(shop, { items }, "transfer")).toMatchObject({ subtotal: 31.94, total: 31.94 });
  const { answer } = await start(shop, "wompi", { items });
  const { id: sessionId, total } = answer.session;
  // 2.5 % of 31.94 is 0.7985, rounded to 0.80, and the total is 32.74. The fixed 700 is in pesos
  // and isn't added to an order in dollars.
  expect(total).toBe(32.74);
  await backend.database.change((draft) =>
    settlePayment(draft, { sessionId, outcome: "approved", amount: 32.74, feeAmount: 0.87 }),
  );
  // The surcharge has its own field and stays out of the subtotal. The net amount is what the
  // gateway leaves after its fee: 32.74 − 0.87 = 31.87.
  const order = { subtotal: 31.94, extraProfitAmount: 0.8, total: 32.74, catalogPayment: { netAmount: 31.87 } };
  expect((await shop.listOrders()).ofStore).toMatchObject([order]);
  await shop.callAsStore("catalogPaymentConfirmPaidOrder", { sessionId });
  const sales = await shop.change((account) => account.list("sales"));
  expect(sales.map(([, sale]) => sale)).toMatchObject([{ subtotal: 31.94, total: 32.74 }]);
});

test("gateways take pesos whole, also from a store that writes their cents", async () => {
  const store = { currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 };
  const products = { soap: { name: "Jabón", price: 5_000.4, stock: 5 }, lamp: { ...lamp, price: 80_000.8 } };
  const shop = await openBuyersShop(backend, { email: "checkout-cents@quorvi.test", store, products });
  expect(await quote(shop, buy("soap"), "transfer")).toMatchObject({ adjustmentAmount: 0, total: 5_000.4 });
  // The gateway's total is rounded to the nearest peso and the difference is shown as an
  // adjustment: 80,000.8 becomes 80,001 with 0.2 added. Below, 5,000.4 goes down to 5,000. A
  // transfer keeps its cents.
  expect(await quote(shop, buy("lamp"), "wompi")).toMatchObject({ adjustmentAmount: 0.2, total: 80_001 });
  expect((await start(shop, "wompi", buy("soap"))).answer.session.total).toBe(5_000);
});

test("a parcel is paid at the price that was quoted for this cart and this place", async () => {
  const shop = await openShop("checkout-parcel@quorvi.test");
  // The first carrier in this list comes first in the answers, and the test relies on that by
  // always choosing `options[0]`.
  await shop.saveSettings({ carrierPriorities: ["TCC", "Coordinadora", ""] });
  const askCarriers = (request: object = {}) =>
    shop.ask<ShippingOptionsAnswer>("catalogCheckoutShippingOptions", { ...buy("lamp"), customer, ...request });
  const toDelivery = ({ quoteId, options }: ShippingOptionsAnswer) => ({
    delivery: { mode: "shipping", shippingQuoteId: quoteId, shippingOptionId: options[0]?.id },
  });
  const standard = await askCarriers();
  const [option] = standard.options;
  expect(option).toMatchObject({ carrierName: "TCC", estimatedPrice: expect.any(Number) });
  const request = { ...buy("lamp"), ...toDelivery(standard) };
  const estimated = await quote(shop, request, "cashondelivery");
  // The carrier's standard price serves only as an estimate here, because collecting money at the
  // door costs more. The order itself needs a second quote, made for that way of paying.
  expect(estimated).toMatchObject({ finalShippingQuote: false, shipping: option?.estimatedPrice });

  // The second quote refers to the option chosen in the first, so the carrier stays the same while
  // the price is worked out anew.
  const base = { baseShippingQuoteId: standard.quoteId, baseShippingOptionId: option?.id };
  const collected = await askCarriers({ ...base, paymentMode: "cash_on_delivery" });
  expect(collected).toMatchObject({ cashOnDelivery: true, options: [{ carrierName: "TCC" }] });
  const atDoor = { ...buy("lamp"), ...toDelivery(collected) };
  const { answer } = await start(shop, "cashondelivery", atDoor);
  const shipping = collected.options[0]?.estimatedPrice ?? 0;
  expect(shipping).toBeGreaterThan(option?.estimatedPrice ?? 0);
  expect(answer).toMatchObject({
    session: { status: "cash_on_delivery_created" },
    cashOnDelivery: { carrierName: "TCC", shipping, total: 80_000 + shipping },
  });
  const { sent, ofStore } = await shop.listOrders();
  expect({ sent, ofStore }).toMatchObject({
    sent: [{ status: "pending", source: "catalog_payment_cash_on_delivery", inventoryReservationState: "reserved" }],
    ofStore: [],
  });

  // A till charges something else in its place, and the store calls the order off after all.
  const { id: sessionId, orderId } = answer.session;
  // Writes the till's order straight into the account as "sold". Merging lets the later call
  // change the status and keep the total and shipping.
  const change = (order: PlainRecord) => shop.change((account) => account.merge("orders", "sold", order));
  const askAgain = () => shop.ask<CheckoutStartResult>("catalogCheckoutStatus", { sessionId, accessToken });
  await change({
    storeId: "s1",
    status: "pending_shipping",
    total: 99_000,
    shipping: { enabled: true, amount: 9_000 },
  });
  // Links the public order to the till's. From then on the buyer reads the amounts of that order,
  // 9,000 and 99,000, and no longer those agreed at checkout.
  const charged = { status: "processed", quorviOrderId: "sold" };
  await shop.change((_, root) => root.update("public_catalog_orders", orderId, charged));
  expect((await askAgain()).cashOnDelivery).toMatchObject({ shipping: 9_000, total: 99_000 });
  await change({ status: "canceled" });
  // Compared in full: when the linked order is canceled, the session follows, and the amount to
  // pay at the door disappears from the answer.
  expect(await askAgain()).toEqual({ session: { ...answer.session, status: "cancelled" } });

  // The customer lives far away, but sends the code of a nearer place.
  const remote = { ...customer, city: "LETICIA", department: "AMAZONAS" };
  // The nearer place's code is still in the request, but the price must follow the city and
  // department. Trusting the code would sell a long journey at a short one's price.
  expect((await askCarriers({ customer: remote })).options[0]?.estimatedPrice).toBeGreaterThan(
    option?.estimatedPrice ?? 0,
  );
  // Each row changes one thing in a request with a valid quote: the cart, the place, the way of
  // paying, the missing quote, or the customer's data. The third row sends the request unchanged,
  // as a standard quote isn't enough to order with payment at the door.
  for (const [changes, provider, code] of [
    [buy("lamp", 2), "transfer", "catalog_shipping_cart_changed"],
    [{ customer: remote }, "transfer", "catalog_shipping_cart_changed"],
    [{}, "cashondelivery", "catalog_shipping_base_selection_invalid"],
    [{ delivery: { mode: "shipping" } }, "transfer", "catalog_shipping_base_selection_invalid"],
    // Nobody can pay for a parcel for which no guide could be made.
    [{ customer: { ...customer, name: "Eva" } }, "wompi", "catalog_delivery_unavailable"],
    [{ customer: { ...customer, document: "0" } }, "wompi", "catalog_delivery_unavailable"],
  ] as const) {
    await expect(start(shop, provider, { ...request, ...changes })).rejects.toMatchObject({ code });
  }
  // A quote for payment at the door can't be built on one made for another cart: the base was for
  // one lamp, and this asks for two.
  await expect(askCarriers({ ...buy("lamp", 2), ...base, paymentMode: "cash_on_delivery" })).rejects.toMatchObject({
    code: "catalog_shipping_cart_changed",
  });
  // The request is the same as before and one minute too late, so nothing but the quote's age can
  // be the reason for the refusal.
  vi.useFakeTimers({ toFake: ["Date"], now: Date.parse(standard.expiresAt) + 60_000 });
  await expect(start(shop, "transfer", request)).rejects.toMatchObject({ code: "catalog_shipping_base_quote_expired" });
});

test.each([
  { what: "without its warehouse's city", store: { shippingOriginCity: "", shippingOriginCode: "" } },
  { what: "in dollars", store: { currencyCode: "USD" } },
])("a store $what has no carriers: its buyers are sent to its chat, and try nothing again", async ({ what, store }) => {
  // The length of `what` gives each row its own email without putting spaces in it. Two rows with
  // descriptions of equal length would clash.
  const shop = await openShop(`checkout-no-carrier-${what.length}@quorvi.test`, store);
  await expect(shop.ask("catalogCheckoutShippingOptions", { ...buy("lamp"), customer })).rejects.toMatchObject({
    code: "catalog_shipping_options_empty",
  });
});

test("small orders aren't collected at the door, and a store that takes no payments has none", async () => {
  const shop = await openShop("checkout-small@quorvi.test");
  const options = await shop.ask<ShippingOptionsAnswer>("catalogCheckoutShippingOptions", { ...buy("soap"), customer });
  const delivery = { mode: "shipping", shippingQuoteId: options.quoteId, shippingOptionId: options.options[0]?.id };
  // Asks directly instead of through `quote`, since that returns a single method and this test
  // needs the policy and the whole list.
  const { quote: price, methods } = await shop.ask<CheckoutQuoteAnswer>("catalogCheckoutQuote", {
    ...buy("soap"),
    delivery,
  });
  expect(price.cashOnDeliveryPolicy).toEqual({ enabled: true, minimumSubtotal: 60_000 });
  // 5,000 is below the minimum of 60,000, so payment at the door is left out of the list
  // altogether.
  expect(methods.map(({ provider }) => provider)).toEqual(["wompi", "transfer"]);
  await shop.saveSettings({ checkoutEnabled: false });
  await expect(quote(shop, buy("soap"), "transfer")).rejects.toMatchObject({ code: "catalog_payment_unavailable" });
});

test("resellers whose page still allows fewer units read how many it takes by now, and look at their cart again", async () => {
  const shop = await openShop("checkout-wholesale@quorvi.test", { catalogWholesaleEnabled: true });
  await shop.change((account) => account.merge("inventory", "soap", { wholesaleEnabled: true, wholesalePrice: 3_000 }));
  const items = [{ productId: "soap", quantity: 4, catalogMode: "wholesale" }];
  // The settings are merged before the quote is asked for, and they stay for the next calls, so
  // each step builds on the one before.
  const ask = (settings: PlainRecord) =>
    shop.change((account) => account.merge("stores", "s1", settings)).then(() => quote(shop, { items }, "transfer"));
  // 4 × 3,000 = 12,000. At the retail price it would be 20,000.
  expect(await ask({ catalogWholesaleMinimumQuantity: 4 })).toMatchObject({ total: 12_000 });
  const refusal = { code: "catalog_cart_changed" };
  await expect(ask({ catalogWholesaleMinimumQuantity: 5 })).rejects.toMatchObject({
    ...refusal,
    message: "Los pedidos mayoristas se pagan en línea desde 5 unidades.",
  });
  // The minimum of 5 from the previous step still applies to these four units, yet the answer must
  // be that wholesale isn't paid online at all. Naming a minimum would send the reseller back to
  // add units for nothing.
  await expect(ask({ catalogWholesaleOnlinePaymentsEnabled: false })).rejects.toMatchObject({
    ...refusal,
    message: "Esta tienda recibe los pedidos mayoristas por WhatsApp.",
  });
});
