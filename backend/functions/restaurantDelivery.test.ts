import { randomUUID } from "node:crypto";
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import type { DeliveryCoverageQuote } from "../../src/restaurant/delivery/deliveryQuote";
import type { PlainRecord } from "../firestore/values";
import { type Backend, startBackend } from "../startBackend";
import { openBuyersShop } from "../testing/buyersShop";
import { switchesOf } from "../testing/switches";

let backend: Backend;
beforeAll(async () => {
  backend = await startBackend({ port: 0 });
});
afterAll(() => backend.close());
afterEach(() => vi.useRealTimers());

const location = { latitude: 4.65, longitude: -74.06, address: "Calle 45 # 13-20" };
const restaurant = {
  enabled: true,
  location,
  deliveryPricing: { enabled: true },
  onlineOrdering: { scheduledOrderingEnabled: true },
};

async function openRestaurant(email: string, settings: PlainRecord = {}, currency: PlainRecord = {}) {
  const shop = await openBuyersShop(backend, {
    email,
    store: {
      name: "La Brasa",
      businessType: "restaurant",
      catalogCategories: [{ id: "lunch", name: "Almuerzos" }],
      restaurant: { ...restaurant, ...settings },
      ...currency,
    },
    products: {
      soup: { name: "Sopa", price: 9_000, stock: 20, categoryId: "lunch" },
      rice: { name: "Arroz", price: 18_000, stock: 20 },
    },
  });
  const items = [{ productId: "soup", variantId: "", addonIds: [], quantity: 2 }];
  const locate = (address: string) => shop.ask<{ location: object | null }>("restaurantDeliveryGeocode", { address });
  /** Asks for a price. The guest is where the map places the address, unless `request` says otherwise. */
  const quote = async (address: string, request: PlainRecord = {}) =>
    shop.ask<DeliveryCoverageQuote>("restaurantDeliveryQuote", {
      items,
      address,
      location: (await locate(address)).location,
      addressReference: "Portería azul",
      ...request,
    });
  const order = (restaurantDeliveryQuoteId = "", changes: PlainRecord = {}) =>
    shop.ask<{ order: { total: number } }>("catalogPublicSubmitOrder", {
      items,
      customerId: shop.formId,
      idempotencyKey: randomUUID(),
      restaurantDeliveryQuoteId,
      ...changes,
    });
  return { ...shop, items, locate, quote, order };
}

test("an order costs what the restaurant has said for its address, and stands there for the kitchen", async () => {
  const { items, quote, order, listOrders } = await openRestaurant("delivery@quorvi.test");
  const answer = await quote("Calle 60 # 13-20");
  expect(answer).toMatchObject({
    coverageStatus: "covered",
    authoritative: true,
    estimatedRouteKm: 1.5,
    deliveryFee: 4_000,
    total: 22_000,
    quoteId: expect.any(String),
  });
  expect((await order(answer.quoteId)).order.total).toBe(22_000);
  const { sent } = await listOrders();
  expect(sent).toMatchObject([{ deliveryMode: "shipping", customerSnapshot: { address: "Calle 60 # 13-20" } }]);

  const others = [items.map((item) => ({ ...item, quantity: 1 })), [{ productId: "rice", quantity: 1 }]];
  for (const items of others) {
    await expect(order(answer.quoteId, { items })).rejects.toThrow("El valor de tu domicilio cambió");
  }
  const neighbour = await openRestaurant("delivery-neighbour@quorvi.test");
  await expect(neighbour.order(answer.quoteId)).rejects.toThrow("No encontramos el valor de tu domicilio");
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 16 * 60_000 });
  await expect(order(answer.quoteId)).rejects.toThrow("El valor de tu domicilio cambió");
});

test("guests fetch their order as long as the restaurant hands it over, whatever address of the menu they have kept", async () => {
  const { order, change, quote } = await openRestaurant("no-pickup@quorvi.test");
  const fetched = { serviceChannel: "pickup" };
  expect((await order("", fetched)).order.total).toBe(18_000);
  await change((account) => account.update("stores", "s1", { catalogPickupEnabled: false }));
  const refusal = "Este restaurante no entrega pedidos en el local. Pídelo a domicilio.";
  await expect(order("", fetched)).rejects.toThrow(refusal);
  // The page of the same address offers to bring it.
  const { quoteId } = await quote("Calle 60 # 13-20");
  expect((await order(quoteId, fetched)).order.total).toBe(22_000);
});

test("a way that costs 3,50 is added to the cent", async () => {
  const deliveryPricing = { enabled: true, bands: [{ id: "near", upToKm: 3, fee: 3.5 }] };
  const euros = { currencyCode: "EUR", currencyDecimalsEnabled: true, currencyDecimalPlaces: 2 };
  const { quote, order } = await openRestaurant("delivery-euros@quorvi.test", { deliveryPricing }, euros);
  const answer = await quote("Calle 60 # 13-20");
  expect(answer).toMatchObject({ deliveryFee: 3.5, total: 18_003.5 });
  expect((await order(answer.quoteId)).order.total).toBe(18_003.5);
});

test("nobody gets a price for a place that isn't their address, nor for an hour at which the kitchen is closed", async () => {
  const { quote, locate } = await openRestaurant("delivery-places@quorvi.test");
  const near = { location: (await locate("Calle 50 # 13-20")).location };
  expect(await quote("Calle 60 # 13-20", near)).toMatchObject({
    coverageStatus: "address_location_mismatch",
    authoritative: false,
    separationMeters: 1_000,
  });
  expect(await locate("Calle 60")).toMatchObject({ partialMatch: true });
  expect(await quote("Calle 60")).toMatchObject({ coverageStatus: "address_confirmation_required" });
  expect(await quote("Junto al parque", near)).toMatchObject({ coverageStatus: "address_confirmation_required" });
  expect(await quote("Carrera 13 # 145-20")).toMatchObject({ coverageStatus: "outside_coverage" });
  const soon = { scheduledFor: new Date(Date.now() + 60_000).toISOString() };
  await expect(quote("Calle 60 # 13-20", soon)).rejects.toThrow("a esa hora");
  await switchesOf(backend).chooseOutcome({ functionName: "restaurantDeliveryQuote", outcome: "routing_unavailable" });
  expect(await quote("Calle 60 # 13-20")).toMatchObject({
    coverageStatus: "routing_unavailable",
    authoritative: false,
  });
});

test("guests who live at no street get the price for where their device is", async () => {
  const { quote, locate, order, listOrders } = await openRestaurant("delivery-blocks@quorvi.test");
  const { location } = await locate("Calle 60 # 13-20");
  const here = { location: { ...location, accuracyMeters: 15 } };
  const { quoteId, ...answer } = await quote("Urbanización Los Pinos, manzana B casa 15", here);
  expect(answer).toMatchObject({ coverageStatus: "covered", authoritative: true, deliveryFee: 4_000 });
  await order(quoteId);
  const { sent } = await listOrders();
  expect(sent).toMatchObject([{ customerSnapshot: { address: "Urbanización Los Pinos, manzana B casa 15" } }]);
  // The street is on the map, and only the number is missing.
  expect(await quote("Calle 60", here)).toMatchObject({ coverageStatus: "address_confirmation_required" });
});

test("a closed restaurant takes no order before it opens, but orders for then, and no lunch at night", async () => {
  // In the restaurant's time zone this is a Monday at three in the morning.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-02T08:00:00Z") });
  const day = { open: "11:30", close: "21:00" };
  const lunch = { label: "Almuerzo", enabled: true, start: "11:00", end: "16:00", categoryIds: ["lunch"] };
  const open = await openRestaurant("delivery-night@quorvi.test", {
    weeklyHours: { monday: day },
    menuSchedules: [lunch],
  });
  const { ask, quote, order } = open;
  expect(await ask("restaurantRuntimeCapabilities", {})).toMatchObject({
    orderingHours: { ordersFollowHours: true, weeklyHours: { monday: day } },
  });
  const opensAt = /El restaurante está cerrado\. Abre hoy a las 11:30/;
  await expect(order()).rejects.toThrow(opensAt);
  // The map service costs money, so it isn't asked. If it were, it wouldn't answer here, and that would be reported.
  await switchesOf(backend).chooseOutcome({ functionName: "restaurantDeliveryQuote", outcome: "routing_unavailable" });
  const report = vi.spyOn(console, "warn").mockReturnValue();
  await expect(quote("Calle 60 # 13-20")).rejects.toThrow(opensAt);
  expect(report).not.toHaveBeenCalled();
  report.mockRestore();
  const { quoteId } = await quote("Calle 60 # 13-20", { scheduledFor: "2026-03-02T17:00:00.000Z" });
  await order(quoteId);
  vi.setSystemTime(new Date("2026-03-02T17:00:00Z"));
  await order();
  vi.setSystemTime(new Date("2026-03-03T00:00:00Z"));
  await expect(order()).rejects.toThrow("Sopa es del menú «Almuerzo»");
  await order("", { items: [{ productId: "rice", quantity: 1 }] });
});

test("guests learn what the restaurant can do now, and of a store that is none nothing", async () => {
  const open = await openRestaurant("delivery-open@quorvi.test");
  const ask = (name: string, { ask } = open) => ask(`restaurant${name}RuntimeCapabilities`, {});
  expect(await ask("")).toMatchObject({
    verified: true,
    transactionalOrdering: true,
    onlineOrdering: { status: "open" },
  });
  expect(await ask("Geo")).toEqual({ verified: true, authoritativeDeliveryQuotes: true });
  const paused = await openRestaurant("delivery-paused@quorvi.test", {
    onlineOrdering: { status: "paused", pauseMessage: "Volvemos a las 6." },
    location: {},
  });
  expect(await ask("", paused)).toMatchObject({ onlineOrdering: { status: "paused" } });
  expect(await ask("Geo", paused)).toMatchObject({ authoritativeDeliveryQuotes: false });
  await expect(paused.order()).rejects.toThrow("Volvemos a las 6.");
  const shop = await openRestaurant("delivery-shop@quorvi.test", { enabled: false });
  expect(await ask("", shop)).toMatchObject({ verified: false, transactionalOrdering: false });
});

test("a new restaurant learns what the cloud does for it, also when an older form forgets it", async () => {
  const { change, ask } = await openRestaurant("ready@quorvi.test");
  const promises = {
    transactionalOrderingReady: true,
    authoritativeDeliveryQuotesReady: true,
    advancedOperationsReady: true,
  };
  const readSettings = () => change((account) => account.get("stores", "s1")?.restaurant);
  await expect.poll(readSettings).toMatchObject(promises);
  await change((account) =>
    account.update("stores", "s1", { restaurant: { ...restaurant, timeZone: "America/Lima" } }),
  );
  await expect.poll(readSettings).toMatchObject({ ...promises, timeZone: "America/Lima" });
  expect(await ask("restaurantRuntimeCapabilities", {})).toMatchObject({ verified: true, advancedOperations: true });
  expect(await ask("restaurantGeoRuntimeCapabilities", {})).toEqual({
    verified: true,
    authoritativeDeliveryQuotes: true,
  });
});
