/*
 * Floods a backend with orders, forms and delivery questions, and checks when a network is refused
 * and how much stays on the shelf. The tests share one backend but open their own shops, so their
 * counts stay apart: the limits are kept by store and network. `createSender` plays a buyer at a
 * chosen address, and `callAsDevice` a device of the store there, which makes that address the
 * store's own network with five times the limits. Loop bounds and stock figures build on what was
 * sent earlier in the same test, so one call more or less shifts the later expectations.
 */
import { randomUUID } from "node:crypto";
import { afterAll, beforeAll, expect, test } from "vitest";
import type { PlainRecord } from "../firestore/values";
import { catalogCheckoutFunctions } from "../functions/catalogCheckout";
import { catalogOrderFunctions } from "../functions/catalogOrders";
import { customerFormFunctions } from "../functions/customerForms";
import { inventoryFunctions } from "../functions/inventory";
import { restaurantDeliveryFunctions } from "../functions/restaurantDelivery";
import { type Backend, startBackend } from "../startBackend";
import { type BuyersShop, openBuyersShop } from "../testing/buyersShop";
import { callFrom } from "../testing/callFrom";
import { letDeviceIn } from "../testing/letDeviceIn";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());

const functions = {
  ...catalogOrderFunctions,
  ...catalogCheckoutFunctions,
  ...customerFormFunctions,
  ...restaurantDeliveryFunctions,
  ...inventoryFunctions,
};
const products = { soap: { name: "Jabón", price: 5_000, stock: 100 } };
/**
 * An order of these costs 2 × 5,000 = 10,000 and takes 2 of the 100 pieces if it holds its goods.
 * So the shelf tells how many orders hold goods: 90 means five.
 */
const items = [{ productId: "soap", quantity: 2, catalogMode: "retail" }];
const refusal = (what: string) => ({
  status: "RESOURCE_EXHAUSTED",
  message: expect.stringContaining(`llegaron muchos ${what} en poco tiempo`),
});

/** Sends requests to the store from one network address, without an account. */
function createSender({ catalogId, formId }: BuyersShop, address: string) {
  const ask = (name: string, request: PlainRecord) =>
    callFrom(address, { database: backend.database, functions }, name, { catalogId, ...request });
  // A function, so that each order gets a new key. With a repeated key it could pass for the same
  // order sent again, which isn't counted, and the loops wouldn't reach the limits.
  const order = () => ({ items, idempotencyKey: randomUUID() });
  return {
    ask,
    orderByChat: () => ask("catalogPublicSubmitOrder", { ...order(), customerId: formId }),
    // Asks for a quote first, because the checkout takes the id of a payment method and the quote
    // lists them. An order to be paid by transfer holds its goods without a gateway taking part.
    buy: async () => {
      const delivery = { mode: "pickup" };
      const { methods } = await ask("catalogCheckoutQuote", { items, delivery });
      const transfer = (methods as PlainRecord[]).find(({ provider }) => provider === "transfer");
      const customer = { name: "Eva Ruiz", phone: "3001234567" };
      return ask("catalogCheckoutStart", { ...order(), delivery, customer, methodId: transfer?.id });
    },
  };
}

/** Makes a call from this address as a device that works in the store. */
function callAsDevice({ place }: BuyersShop, address: string, uid: string) {
  // The mutation writes nothing and moves no stock. What matters is that a device of the store
  // calls from this address.
  const nothing = { ...place, idempotencyKey: randomUUID(), writes: [], inventoryDeltas: [] };
  const device = { database: backend.database, functions, caller: { uid, provider: "anonymous" } } as const;
  return callFrom(address, device, "inventoryCommitMutation", nothing);
}

test("nobody empties the shelves with orders, and nobody else pays for who tries", async () => {
  const shop = await openBuyersShop(backend, { email: "flood@quorvi.test", products });
  const flood = createSender(shop, "203.0.113.9");
  const held: unknown[] = [];
  for (let sent = 0; sent < 5; sent++) held.push((await flood.orderByChat()).orderId);
  expect(await shop.readStock("soap")).toBe(90);

  // The sixth order finds five waiting, so `joinWaitingOrders` returns false. The order still
  // arrives, but holds nothing and isn't added to the waiting list.
  const { orderId: id } = await flood.orderByChat();
  expect(await shop.readStock("soap")).toBe(90);
  const { sent } = await shop.listOrders();
  expect(sent.find((order) => order.id === id)).toMatchObject({
    status: "pending",
    inventoryReservationState: "released",
    total: 10_000,
  });
  // A till sells the order whose goods stayed on the shelf. Nothing was reserved for it, so the
  // sale itself takes the 2 pieces: 90 becomes 88.
  const inventoryDeltas = [{ productId: "soap", stockDelta: -2 }];
  const sale = { writes: [], inventoryDeltas, idempotencyKey: randomUUID() };
  await shop.callAsStore("inventoryCommitMutation", { ...sale, buyerOrder: { id, isReserved: false } });
  expect(await shop.readStock("soap")).toBe(88);

  // The store answers an order that holds its goods, so there is room for another one.
  await shop.callAsStore("catalogPublicResolveOrderReservation", { orderId: held[0], action: "consume" });
  // A full waiting list is checked against the current state of its orders. Once this one is
  // processed only four still wait, so the next order joins them and takes its goods: 88 becomes
  // 86.
  await shop.change((_, root) => root.update("public_catalog_orders", String(held[0]), { status: "processed" }));
  await flood.orderByChat();
  expect(await shop.readStock("soap")).toBe(86);

  // Seven orders were sent before: five that held goods, one that didn't, and one that took the
  // freed place. These 23 make 30, the most in an hour, and leave the shelf alone because five are
  // waiting again.
  for (let count = 7; count < 30; count++) await flood.orderByChat();
  expect(await shop.readStock("soap")).toBe(86);
  await expect(flood.orderByChat()).rejects.toMatchObject(refusal("pedidos"));
  await expect(flood.buy()).rejects.toMatchObject(refusal("pedidos"));

  const neighbour = createSender(shop, "198.51.100.4");
  await neighbour.orderByChat();
  await neighbour.buy();
  expect(await shop.readStock("soap")).toBe(82);
});

test("nobody fills a kitchen with orders that it can't answer", async () => {
  const store = { businessType: "restaurant", restaurant: { enabled: true } };
  const shop = await openBuyersShop(backend, { email: "kitchen-flood@quorvi.test", products, store });
  const flood = createSender(shop, "203.0.113.10");
  for (let count = 0; count < 7; count++) await flood.orderByChat();
  const listKitchen = async () => (await shop.listOrders()).ofStore;
  // Seven orders arrived, but only five reached the kitchen and hold goods: 100 − 5 × 2 = 90.
  expect(await listKitchen()).toHaveLength(5);
  expect(await shop.readStock("soap")).toBe(90);
  const [first] = await listKitchen();
  await shop.callAsStore("restaurantOrderUpdateStatus", { orderId: first?.id, nextStatus: "preparing" });
  await flood.orderByChat();
  expect(await listKitchen()).toHaveLength(6);
});

test("a full restaurant's guests order over its own network, however many orders wait, until a flood is refused", async () => {
  const store = { businessType: "restaurant", restaurant: { enabled: true } };
  const soup = { soap: { ...products.soap, stock: 1_000 } };
  const shop = await openBuyersShop(backend, { email: "guests@quorvi.test", products: soup, store });
  const guest = createSender(shop, "127.0.0.1");
  const orderRound = () => Promise.all(Array.from({ length: 20 }, guest.orderByChat));
  const listNew = async () =>
    (await shop.listOrders()).ofStore.filter((order) => order.restaurantStatus === "received");
  for (let round = 0; round < 2; round++) {
    await orderRound();
    const received = await listNew();
    expect(received).toHaveLength(20);
    for (const { id: orderId } of received) {
      await shop.callAsStore("restaurantOrderUpdateStatus", { orderId, nextStatus: "preparing" });
    }
  }
  // The two rounds sent 40 orders, so these 110 reach the hourly limit of 5 × 30 = 150. For a
  // restaurant's own network the waiting limit also starts from `MOST_IN_HOUR`, not from 5, so the
  // kitchen gets all 110.
  for (let count = 40; count < 150; count++) await guest.orderByChat();
  expect(await listNew()).toHaveLength(110);
  await expect(guest.orderByChat()).rejects.toMatchObject(refusal("pedidos"));
});

test("the home of somebody who has left is no longer the store's own network", async () => {
  const shop = await openBuyersShop(backend, { email: "former-waiter@quorvi.test", products });
  const HOME = "203.0.113.12";
  const workAtHome = async (deviceUid: string) => {
    const putOut = await letDeviceIn(backend, { ...shop.place, deviceUid });
    await callAsDevice(shop, HOME, deviceUid);
    return putOut;
  };
  const neighbour = createSender(shop, HOME);
  const putOut = await workAtHome("waiter");
  for (let count = 0; count < 6; count++) await neighbour.orderByChat();
  expect(await shop.readStock("soap")).toBe(88);
  await putOut();
  // While the waiter's device counted, 5 × 5 = 25 orders could hold goods, and six did. Now the
  // limit is 5 again: those six keep their goods, but this seventh order gets none.
  await neighbour.orderByChat();
  expect(await shop.readStock("soap")).toBe(88);
  await workAtHome("colleague");
  await neighbour.orderByChat();
  expect(await shop.readStock("soap")).toBe(86);
});

test("nobody rings a store's phones all day, neither with new forms nor with one that says something else each time", async () => {
  const shop = await openBuyersShop(backend, { email: "forms-flood@quorvi.test", products });
  const { ask } = createSender(shop, "2001:db8::1");
  const send = (form: PlainRecord, accessToken = randomUUID()) =>
    ask("catalogPublicSubmitCustomerForm", { accessToken, createInboxEntry: true, form });
  const own = randomUUID();
  const eva = { name: "Eva", phone: "3001234567" };
  // Changes to one form and new forms fill the same count: 15 + 15 = 30. In the second loop the
  // token is left out, so a new one is drawn for each call.
  for (let count = 0; count < 15; count++) await send({ ...eva, address: `Calle ${count}` }, own);
  for (let count = 0; count < 15; count++) await send({ ...eva, address: `Calle ${count}` });
  await expect(send(eva)).rejects.toMatchObject(refusal("formularios"));
  await expect(send(eva, own)).rejects.toMatchObject(refusal("formularios"));
  // Her last one, whose answer was lost.
  expect(await send({ ...eva, address: "Calle 14" }, own)).toMatchObject({ updated: true });
});

const location = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
const restaurant = { enabled: true, location, deliveryPricing: { enabled: true } };
/**
 * Due north of the restaurant: 0.0134897 degrees of latitude are about 1.5 km.
 */
const home = { address: "Calle 60 # 13-20", location: { latitude: 4.6634897, longitude: -74.06 } };

test.each([
  { name: "restaurantDeliveryQuote", request: { items, ...home }, answer: { coverageStatus: "covered" } },
  { name: "restaurantDeliveryGeocode", request: home, answer: { partialMatch: false } },
  {
    name: "catalogCheckoutShippingOptions",
    request: { items, customer: { city: "Cali", department: "Valle del Cauca" } },
    answer: { cashOnDelivery: false },
  },
])("nobody spends a store's money with $name, and its guests ask all evening", async ({ name, request, answer }) => {
  const store = name.startsWith("restaurant") ? { businessType: "restaurant", restaurant } : {};
  const shop = await openBuyersShop(backend, { email: `${name}@quorvi.test`, products, store });
  const askFrom = (address: string) => createSender(shop, address).ask(name, request);
  for (let count = 0; count < 300; count++) await askFrom("203.0.113.11");
  await expect(askFrom("203.0.113.11")).rejects.toMatchObject({
    status: "RESOURCE_EXHAUSTED",
    message: expect.stringContaining("Inténtalo de nuevo en una hora"),
  });
  expect(await askFrom("198.51.100.4")).toMatchObject(answer);
  // A till of the store works in the same network, so its guests ask from there, too.
  await callAsDevice(shop, "203.0.113.11", shop.owner.uid);
  // The device's call raises the limit here to 5 × 300 = 1,500, so the questions already counted
  // no longer stand in the way, though the hour isn't over.
  expect(await askFrom("203.0.113.11")).toMatchObject(answer);
});

test("what counts a sender tells nobody their address", async () => {
  const shop = await openBuyersShop(backend, { email: "private@quorvi.test", products });
  await createSender(shop, "203.0.113.77").orderByChat();
  // Searches the rows of all tables, not just the counters. One order is enough to fill them,
  // since the waiting list is saved under a key that contains `callerNetwork`.
  const rows = await backend.database.change((draft) =>
    [...draft.tableNames()].flatMap((table) => [...draft.rows(table)].map((entry) => JSON.stringify(entry))),
  );
  expect(rows.filter((row) => row.includes("203.0.113.77"))).toEqual([]);
});
