/*
 * Plays guests' orders against a running backend, from a public menu through checkout or chat to
 * the restaurant's kitchen, and on to payments, refunds and cancellations. The tests share one
 * backend, and each opens a shop under its own email so that orders and stock don't mix.
 * `openMenu` returns the guest's actions and the store's in one object, and a test alternates
 * between them. Gateway events don't come over the network: `settlePayment` runs directly in a
 * database change. Most tests check the kitchen's list together with the soup's stock, because an
 * order moves from the buyer's record to the restaurant's and its goods must be counted once.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { CheckoutStartResult } from "../../src/catalog/storefront/checkout/checkoutRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { mergeAtOnce } from "../../src/orders/list/orderList";
import { placeCatalogOrder } from "../catalogCheckout/catalogOrders";
import { settlePayment } from "../catalogCheckout/gatewayPayments";
import type { PlainRecord } from "../firestore/values";
import { FOLLOWED_TABLE } from "../orderFollowers";
import { readRecords } from "../plainData";
import { type Backend, startBackend } from "../startBackend";
import { openBuyersShop } from "../testing/buyersShop";
import { switchesOf } from "../testing/switches";
import { SIGNALS } from "./restaurantOrders";

let backend: Backend;
beforeAll(async () => {
  // Port 0 lets the system pick a free port, so that the tests don't collide with another running
  // server.
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

/**
 * The channel prices replace the product's own price of 8,000: two soups cost 20,000 delivered and
 * 18,000 picked up. As the status is "busy", the 50 minutes become the promised preparation time.
 */
const restaurant = {
  enabled: true,
  location: { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" },
  deliveryPricing: { enabled: true },
  onlineOrdering: { status: "busy", busyPrepMinutes: 50 },
  productGastronomyProfiles: [{ productId: "soup", channelPrices: { delivery: 10_000, pickup: 9_000 } }],
};
/**
 * Each order that holds goods takes two soups, so the stock figures below go down from 20 in steps
 * of two.
 */
const items = [{ productId: "soup", quantity: 2, catalogMode: "retail" }];
const address = "Calle 60 # 13-20";
const eva = {
  name: "Eva Ruiz",
  phone: "3001234567",
  address,
  answers: [{ id: "q1", label: "Alergias", value: "Maní" }],
};
/**
 * Checkout starts with this token, and the same one must come back as `accessToken` to track,
 * follow or cancel the session.
 */
const trackingAccessToken = "7a".repeat(32);

/**
 * `settings` replaces whole top-level entries of `restaurant`: passing `deliveryPricing` drops the
 * default object instead of merging into it.
 */
async function openMenu(email: string, settings: PlainRecord = {}) {
  const shop = await openBuyersShop(backend, {
    email,
    store: { name: "La Brasa", businessType: "restaurant", restaurant: { ...restaurant, ...settings } },
    products: { soup: { name: "Sopa", price: 8_000, stock: 20 } },
  });
  const { location } = await shop.ask<{ location: object }>("restaurantDeliveryGeocode", { address });
  // Asks for a new delivery quote at each call and wraps its id as checkout expects it. The
  // location is found once per menu and reused.
  const bring = async () => {
    const { quoteId } = await shop.ask<{ quoteId: string }>("restaurantDeliveryQuote", { items, address, location });
    return { mode: "shipping", restaurantDeliveryQuoteId: quoteId };
  };
  // Each call gets a fresh key, so two calls are two orders. The order names its guest by the
  // form's id alone, which is why tests write the address into that form.
  const orderByChat = (request: PlainRecord = {}) => {
    const order = { items, idempotencyKey: randomUUID(), customerId: shop.formId };
    return shop.ask("catalogPublicSubmitOrder", { ...order, ...request });
  };
  // One key for the whole menu: repeated `buy` calls count as the same guest coming back to the
  // same purchase, unless the request brings its own key.
  const idempotencyKey = randomUUID();
  const buy = async (provider: string, request: PlainRecord = {}) => {
    const { delivery = { mode: "pickup" } } = request;
    // Checkout wants the id of a payment method, which the quote lists for these items and this
    // delivery, so the provider's name is looked up there first.
    const { methods } = await shop.ask<{ methods: { id: string; provider: string }[] }>("catalogCheckoutQuote", {
      items,
      delivery,
    });
    const methodId = methods.find((method) => method.provider === provider)?.id;
    const order = { items, delivery, methodId, customer: eva, idempotencyKey, trackingAccessToken, ...request };
    return (await shop.ask<CheckoutStartResult>("catalogCheckoutStart", order)).session;
  };
  const listKitchen = async () => (await shop.listOrders()).ofStore;
  // Moves the first order of the list, so it suits tests whose kitchen holds a single order.
  const move = async (nextStatus: string, request: object = {}) => {
    const [order] = await listKitchen();
    return shop.callAsStore("restaurantOrderUpdateStatus", { orderId: order?.id, nextStatus, ...request });
  };
  return { ...shop, bring, buy, orderByChat, listKitchen, move };
}

test("what guests order stands in the kitchen with all that it has to know, and takes its dishes once", async () => {
  const menu = await openMenu("kitchen-guests@quorvi.test");
  const { id } = await menu.buy("cashondelivery", { delivery: await menu.bring() });
  // Two soups at 10,000 plus the fee of 4,000 make 24,000, all still owed because the guest pays
  // at the door. The note is built from the label and value of Eva's answer.
  const order = {
    restaurantStatus: "received",
    restaurantSource: "delivery",
    restaurantDelivery: { address, phone: eva.phone, deliveryFee: 4_000, distanceKm: 1.5 },
    restaurantPromisedPrepMinutes: 50,
    orderNote: "Alergias: Maní",
    paid: false,
    paymentStatus: "pending_delivery",
    total: 24_000,
    balanceDue: 24_000,
    items: [{ name: "Sopa", price: 10_000, quantity: 2, kitchen: { status: "queued" } }],
  };
  // Matching against an array also checks its length, so a second copy of the order would fail
  // here.
  expect(await menu.listKitchen()).toMatchObject([order]);
  // `sendToKitchen` gives back what the buyer's order had reserved before the restaurant's order
  // takes its goods. Without that return, the two soups would be taken twice and 16 would be left.
  expect(await menu.readStock("soup")).toBe(18);
  // The order is marked as processed, so that no till charges it again.
  expect((await menu.listOrders()).sent).toMatchObject([
    { status: "processed", inventoryReservationState: "consumed", catalogPayment: { sessionId: id } },
  ]);

  await menu.orderByChat({ serviceChannel: "pickup" });
  expect(await menu.listKitchen()).toContainEqual(
    expect.objectContaining({ restaurantSource: "pickup", paymentStatus: "pending", total: 18_000 }),
  );
  expect(await menu.readStock("soup")).toBe(16);
});

test("an order that bears another one's number gets its own, and the restaurant sees both", async () => {
  const menu = await openMenu("borrowed-numbers@quorvi.test");
  await menu.buy("cashondelivery", { delivery: await menu.bring() });
  const [known] = await menu.listKitchen();
  const own = "CAT-260305-7K2M";
  // The first number belongs to the order just bought, and the third repeats the second, so two of
  // the three clash. Awaiting them in turn makes sure that the earlier one is stored when the
  // later one arrives.
  for (const orderNumber of [known?.orderNumber, own, own]) await menu.orderByChat({ orderNumber });
  const orders = (await menu.listKitchen()) as (PlainRecord & { id: string })[];
  expect(orders.map(({ orderNumber }) => orderNumber)).toEqual(expect.arrayContaining([known?.orderNumber, own]));
  // One bought order and three by chat: a shared number would let the list fold two of them into
  // one.
  expect(mergeAtOnce({ orders, sales: [], layaways: [] })).toHaveLength(4);
});

test("who writes their address on a menu of which they chose no service has their order brought", async () => {
  const menu = await openMenu("kitchen-plain-menu@quorvi.test", { deliveryPricing: { enabled: false } });
  await menu.orderByChat();
  // The first order came from a form without an address and counts as pickup. From here on, the
  // same request counts as delivery, because `wantsDelivery` takes a written address as the wish.
  await menu.change((_account, root) => root.update("public_customer_forms", menu.formId, { address }));
  await menu.orderByChat();
  const sources = (await menu.listKitchen()).map(({ restaurantSource, restaurantDelivery }) => [
    restaurantSource,
    toFields(restaurantDelivery).address,
  ]);
  expect(sources.sort()).toEqual([
    ["delivery", address],
    ["pickup", undefined],
  ]);
});

test("where deliveries have a price, nobody's is cooked without one: it waits for the till", async () => {
  const menu = await openMenu("kitchen-unpriced@quorvi.test");
  // Covers both ways to ask for delivery without a price: naming the service without an address,
  // and then writing an address without naming a service.
  await menu.orderByChat({ serviceChannel: "delivery" });
  await menu.change((_account, root) => root.update("public_customer_forms", menu.formId, { address }));
  await menu.orderByChat();
  expect(await menu.listKitchen()).toEqual([]);
  const notes = (await menu.listOrders()).sent.map(({ status, orderNote }) => `${status}: ${orderNote}`);
  // Sorting puts the note with the address first, since a space comes before a full stop.
  expect(notes.sort()).toEqual([
    `pending: Pide domicilio en ${address}. Falta acordar el valor.`,
    "pending: Pide domicilio. Falta acordar el valor.",
  ]);
  // A quote carries the agreed price, so this chat order needs no till and goes straight to the
  // kitchen at 20,000 + 4,000.
  const { restaurantDeliveryQuoteId } = await menu.bring();
  await menu.orderByChat({ restaurantDeliveryQuoteId });
  expect(await menu.listKitchen()).toMatchObject([{ restaurantSource: "delivery", total: 24_000 }]);
});

test("once the till has agreed with the guest on the delivery's price, the kitchen cooks the order, once", async () => {
  const menu = await openMenu("kitchen-agreed@quorvi.test");
  await menu.orderByChat({ serviceChannel: "delivery" });
  // The order holds its goods while it waits in the inbox. The stock must read the same after it
  // is sent.
  expect(await menu.readStock("soup")).toBe(18);
  const [waiting] = (await menu.listOrders()).sent;
  const [told] = await menu.change((_account, root) => root.find(SIGNALS, menu.place));
  // `find` gives pairs of id and record, so `[1]` is the signal's record. It announces the waiting
  // order by its number.
  expect(told?.[1]).toMatchObject({ news: { inbox: { place: waiting?.orderNumber } } });
  const send = (terms: PlainRecord) =>
    menu.callAsStore("restaurantOrderSendFromInbox", { orderId: waiting?.id, ...terms });
  // Address and price are both required, and a refused attempt must leave the kitchen empty.
  await expect(send({ deliveryFee: 7_000 })).rejects.toThrow("Escribe la dirección");
  await expect(send({ address })).rejects.toThrow("Escribe el valor");
  expect(await menu.listKitchen()).toEqual([]);

  await send({ address, deliveryFee: 7_000 });
  // Sending again is accepted but changes nothing: the total stays 20,000 + 7,000 = 27,000, where
  // the second fee would have made it 29,000.
  await send({ address, deliveryFee: 9_000 });
  const delivery = { restaurantSource: "delivery", restaurantDelivery: { address, deliveryFee: 7_000 } };
  expect(await menu.listKitchen()).toMatchObject([{ ...delivery, total: 27_000, balanceDue: 27_000 }]);
  expect((await menu.listOrders()).sent).toMatchObject([{ status: "processed", total: 27_000 }]);
  expect(await menu.readStock("soup")).toBe(18);
});

test("a guest changes their order until somebody begins it", async () => {
  const menu = await openMenu("changed-guest@quorvi.test");
  const first = await menu.buy("transfer");
  // The key is the same but the phone differs, so this replaces the first order. That one is
  // canceled and its two soups return, which keeps the stock at 18.
  const second = await menu.buy("transfer", { customer: { ...eva, phone: "3009998877" } });
  expect(second.id).not.toBe(first.id);
  expect(await menu.readStock("soup")).toBe(18);
  const states = (await menu.listKitchen()).map(({ restaurantStatus }) => restaurantStatus).sort();
  expect(states).toEqual(["canceled", "received"]);

  // The canceled order is still listed, so the open one is picked by its flag rather than by its
  // position.
  const open = (await menu.listKitchen()).find(({ restaurantOpen }) => restaurantOpen);
  await menu.callAsStore("restaurantOrderUpdateStatus", { orderId: open?.id, nextStatus: "preparing" });
  // Once cooking has begun, a changed request no longer replaces the order: the guest gets the
  // running session back, and no more stock is taken.
  expect((await menu.buy("transfer")).id).toBe(second.id);
  expect(await menu.readStock("soup")).toBe(18);
});

test("what is paid at a gateway waits for its money, and its guest hears of each step", async () => {
  const menu = await openMenu("gateway-guest@quorvi.test");
  const { id: sessionId } = await menu.buy("wompi");
  // Until the money arrives, the order is missing from the kitchen although its goods are already
  // held.
  expect(await menu.listKitchen()).toEqual([]);
  expect(await menu.readStock("soup")).toBe(18);
  const pay = () =>
    backend.database.change((draft) =>
      settlePayment(draft, { sessionId, outcome: "approved", amount: 18_000, feeAmount: 500 }),
    );
  await pay();
  // Gateways may report a payment more than once. The repeat must add no second order, fee or
  // customer, and take no more stock.
  await pay();
  expect(await menu.listKitchen()).toMatchObject([{ paid: true, balanceDue: 0, restaurantSource: "pickup" }]);
  expect(await menu.readStock("soup")).toBe(18);
  const [fees, guests] = await menu.change((account) =>
    ["finances", "customers"].map((name) => account.list(name).map(([, record]) => record)),
  );
  expect(fees).toMatchObject([{ amount: 500, category: "catalog_payment_fee" }]);
  expect(guests).toMatchObject([{ name: "Eva Ruiz" }]);

  const device = {
    catalogId: menu.catalogId,
    sessionId,
    accessToken: trackingAccessToken,
    deviceId: "phone",
    token: "guests-phone",
  };
  await menu.ask("restaurantOrderSubscribeNotifications", device);
  const labels = ["En preparación", "Listo para recoger", "Entregado"];
  // `entries()` pairs each status with its index, which picks the label that the guest should
  // read.
  for (const [step, nextStatus] of ["preparing", "ready", "served"].entries()) {
    await menu.move(nextStatus);
    // Polled because the push may arrive after the status change has already answered.
    const readLast = async () => (await switchesOf(backend).readPushes(device.token)).at(-1)?.notification;
    await expect.poll(readLast).toMatchObject({ body: labels[step] });
  }

  await menu.move("closed");
  // The meal was served, so the chargeback reopens the closed order with its 18,000 owed, and the
  // soups don't return to stock.
  await backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: "chargeback" }));
  expect(await menu.listKitchen()).toMatchObject([{ restaurantStatus: "awaiting_payment", balanceDue: 18_000 }]);
  expect(await menu.readStock("soup")).toBe(18);
});

test("what a guest has paid and nobody marks leaves the board unheard, and is owed again if the money goes back", async () => {
  const menu = await openMenu("unmarked-guest@quorvi.test");
  const { id: sessionId, orderId } = await menu.buy("wompi", { delivery: await menu.bring() });
  const settle = (outcome: "approved" | "chargeback") =>
    backend.database.change((draft) => settlePayment(draft, { sessionId, outcome }));
  await settle("approved");
  const { catalogId } = menu;
  const device = { catalogId, sessionId, accessToken: trackingAccessToken, deviceId: "phone", token: "unmarked-phone" };
  await menu.ask("restaurantOrderSubscribeNotifications", device);
  const isFollowed = () => backend.database.change((draft) => draft.get(FOLLOWED_TABLE, sessionId) !== undefined);
  expect(await isFollowed()).toBe(true);
  // Backdates the order by 13 hours, so that it is old enough to leave the board without anybody
  // marking it.
  const createdAt = new Date(Date.now() - 13 * 3_600_000).toISOString();
  await menu.change((account) => account.update("orders", orderId, { createdAt }));
  expect(await menu.callAsStore("restaurantOperationsList", {})).toMatchObject({ orders: [] });
  await expect.poll(isFollowed).toBe(false);
  // Leaving the board this way ends the following silently: the guest must not be told of a step
  // that nobody took.
  expect(await switchesOf(backend).readPushes(device.token)).toEqual([]);

  await settle("chargeback");
  // `takeBackGuestPayment` sets this status just for orders that read as closed, so the unmarked
  // order counted as closed.
  expect(await menu.listKitchen()).toMatchObject([{ restaurantStatus: "awaiting_payment", balanceDue: 24_000 }]);
});

test("who paid for an order that the restaurant cancels reads so until they have their money back", async () => {
  const menu = await openMenu("canceled-guest@quorvi.test");
  const { id: sessionId } = await menu.buy("wompi");
  await backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: "approved" }));
  const read = async () => {
    const references = [{ sessionId, accessToken: trackingAccessToken }];
    const { orders } = await menu.ask("catalogOrderTrackingRemembered", { references });
    return (orders as PlainRecord[])[0];
  };
  await menu.move("canceled", { reason: "Se fue la luz" });
  // Canceling returns the goods at once but not the money, so the guest still reads 18,000 as
  // paid.
  expect(await read()).toMatchObject({ statusLabel: "Cancelado", terminal: true, paidAmount: 18_000 });
  expect(await menu.readStock("soup")).toBe(20);
  await backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: "refunded" }));
  expect(await read()).toMatchObject({ statusLabel: "Cancelado", paidAmount: 0 });
  // The refund finds the order already canceled and changes its payment alone. Returning the goods
  // again would give 22.
  expect(await menu.readStock("soup")).toBe(20);
});

test("money that a gateway returns takes its points back, and no order from a guest who has paid in another way", async () => {
  const menu = await openMenu("paid-again@quorvi.test", { loyalty: { enabled: true, earnSpendUnit: 1_000 } });
  const settle = (sessionId: string, outcome: "approved" | "refunded") =>
    backend.database.change((draft) => settlePayment(draft, { sessionId, outcome }));
  const { id: first } = await menu.buy("wompi");
  await settle(first, "approved");
  const [{ id: orderId, customerId } = {} as PlainRecord] = await menu.listKitchen();
  const countPoints = async () =>
    toFields((await menu.callAsStore("restaurantLoyaltyGetAccount", { customerId })).account).availablePoints;
  const linked = { checkId: "check-1", customerId, expectedCustomerId: "", consentAccepted: true, actionId: "link" };
  await menu.callAsStore("restaurantLoyaltyLinkCheck", { orderId, ...linked });
  // One point for each 1,000 spent: 18,000 earns 18. The refund must take back exactly these.
  expect(await countPoints()).toBe(18);
  await settle(first, "refunded");
  expect(await countPoints()).toBe(0);
  expect(await menu.listKitchen()).toMatchObject([{ restaurantStatus: "canceled" }]);

  // A new key makes this a separate purchase instead of a return to the refunded one.
  const { id: second } = await menu.buy("wompi", { idempotencyKey: randomUUID() });
  await settle(second, "approved");
  const isNew = ({ restaurantStatus }: PlainRecord) => restaurantStatus !== "canceled";
  const open = (await menu.listKitchen()).find(isNew) ?? {};
  const [payment] = readRecords(toFields(open.account) as PlainRecord, "payments");
  const returned = { paymentId: payment?.id, amount: 18_000, reason: "Paga en efectivo", idempotencyKey: "back" };
  // The store reverses the gateway's payment and takes cash before the gateway reports its refund.
  // That refund then finds an active payment, so the order stays received with nothing owed
  // instead of being canceled.
  await menu.callAsStore("restaurantAccountReversePayment", { orderId: open.id, ...returned });
  const paid = { checkId: "check-1", breakdown: [{ method: "cash", amount: 18_000 }], idempotencyKey: "cash" };
  await menu.callAsStore("restaurantAccountRecordPayment", { orderId: open.id, ...paid });
  await settle(second, "refunded");
  expect((await menu.listKitchen()).filter(isNew)).toMatchObject([{ restaurantStatus: "received", balanceDue: 0 }]);
});

test("what guests had ordered before their store had a kitchen is in it, too", async () => {
  const products = { soup: { name: "Sopa", price: 8_000, stock: 20 } };
  const shop = await openBuyersShop(backend, { email: "older-guests@quorvi.test", products });
  const place = { ...shop.place, sessionId: "", orderNumber: "CAT-1", customer: { name: "Eva Ruiz" } };
  const soup = { id: "soup", productId: "soup", name: "Sopa", price: 8_000, quantity: 2 };
  const terms = { items: [soup], paymentMethod: "", deliveryMode: "pickup" as const };
  await shop.change((account, root) => {
    // Places one order by chat, one by transfer and one through a gateway while the store has no
    // kitchen yet. The last one arrives there as paid.
    for (const provider of ["", "transfer", "wompi"]) {
      const ids = { orderId: `older-${provider}`, sessionId: `older-${provider}` };
      placeCatalogOrder({ root, account }, { ...place, ...ids, ...terms, provider }, "2026-03-05T15:00:00.000Z");
    }
    // The store was a restaurant before, and its price for bringing this one is still to be agreed on.
    const unpriced = { orderId: "unpriced", holdsNothing: true, details: { serviceChannel: "delivery" } };
    placeCatalogOrder({ root, account }, { ...place, ...terms, provider: "", ...unpriced }, "2026-03-05T15:00:00.000Z");
  });
  // Becoming a restaurant is what brings the waiting orders in. That happens after this update,
  // hence the polling below.
  await shop.change((account) => account.update("stores", "s1", { businessType: "restaurant", restaurant }));
  const listKitchen = async () =>
    (await shop.listOrders()).ofStore.map(({ restaurantStatus, paid }) => `${restaurantStatus} ${paid}`).sort();
  await expect.poll(listKitchen).toEqual(["received false", "received false", "received true"]);
  // Three orders of two soups leave 14. The unpriced one holds nothing and stays out, because
  // `listWaitingOrders` skips orders with a noted service.
  expect(await shop.readStock("soup")).toBe(14);
});

test("a kitchen cooks once what its guest ordered twice and paid at a gateway that they had left", async () => {
  const menu = await openMenu("twice-guest@quorvi.test");
  const { id: sessionId, orderId } = await menu.buy("wompi");
  // The guest leaves the gateway and orders the same by transfer, yet the gateway's payment still
  // arrives afterwards.
  await menu.ask("catalogCheckoutCancel", { sessionId, accessToken: trackingAccessToken });
  await menu.buy("transfer");
  await backend.database.change((draft) => settlePayment(draft, { sessionId, outcome: "approved" }));
  const cooked = (await menu.listKitchen()).filter(({ restaurantOpen }) => restaurantOpen);
  expect(cooked).toMatchObject([{ paymentMethod: expect.stringMatching(/transfer|banco/i) }]);
  // The late payment isn't lost: its order is kept under its own id as paid but canceled, with a
  // reason telling the restaurant to return the money.
  const paid = (await menu.listKitchen()).find(({ id }) => id === orderId);
  expect(paid).toMatchObject({ paid: true, cancelReason: expect.stringContaining("devuelve el dinero") });
  // `keepUncooked` records no stock changes, so the transfer order's two soups are the ones
  // missing.
  expect(await menu.readStock("soup")).toBe(18);
});
