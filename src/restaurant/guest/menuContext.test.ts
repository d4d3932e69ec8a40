/*
 * Checks what a restaurant's menu offers to whoever opens it, which follows from the address, the
 * store's published settings and the cloud's answer. The helper visit resolves these three from a
 * base store and a base answer, and a test replaces only the part it is about. Other tests look at
 * the address alone: which menu it opens, and which links are built from it.
 */
import { expect, test } from "vitest";
import { carryRestaurantMenuParams } from "../../core/settings/catalogRoute";
import { buildRestaurantDeliveryMenuUrl } from "../menuParams";
import { resolveRestaurantMenuContext } from "./menuContext";
import { readRestaurantTableContext } from "./tableAddress";

/**
 * The store's own record says paused, yet orders are expected below: a verified answer's
 * onlineOrdering replaces it.
 */
const menu = {
  businessType: "restaurant",
  restaurant: { enabled: true, transactionalOrderingReady: true, onlineOrdering: { status: "paused" } },
};
/**
 * verified and both versions have to match, or everything in the answer is dropped. The empty
 * onlineOrdering reads as not paused.
 */
const cloud = {
  verified: true,
  capabilityVersion: "restaurant-capabilities-v1",
  pilotVersion: "restaurant-orders-v1",
  transactionalOrdering: true,
  authoritativeDeliveryQuotes: true,
  onlineOrdering: {},
};
const at = (query: string) => `https://sol.quorvi.localhost/${query}`;
/**
 * A default stands in only for undefined, so a test can pass null for a cloud that gave no answer.
 */
const visit = (query = "", capabilities: unknown = cloud, store: object = menu) =>
  resolveRestaurantMenuContext(store, { address: at(query), capabilities });

// servicio outweighs mesa, in capitals or not: "Domicilio" opens the delivery menu, though code 12
// is still read.
test.each([
  { query: "", serviceMode: "delivery", tableCode: "" },
  { query: "?mesa=12", serviceMode: "table", tableCode: "12" },
  { query: "?mesa=12&servicio=Domicilio", serviceMode: "delivery", tableCode: "12" },
  { query: "?servicio=mesa", serviceMode: "table", tableCode: "" },
])("$query opens the menu for $serviceMode $tableCode", ({ query, ...expected }) => {
  expect(readRestaurantTableContext(at(query))).toMatchObject(expected);
});

test("guests order at their table by its printed code, and from home where the restaurant delivers", () => {
  const home = { isDeliveryMenu: true, isTableMenu: false, orderingEnabled: true, tableOrderingEnabled: false };
  expect(visit()).toMatchObject(home);
  expect(visit("?mesa=4&servicio=domicilio")).toMatchObject(home);
  // Table service without a code names no table, so this counts as the delivery menu.
  expect(visit("?servicio=mesa")).toMatchObject(home);
  const table = { isTableMenu: true, isDeliveryMenu: false, tableLabel: "Mesa 4" };
  expect(visit("?mesa=4&acceso=k")).toMatchObject({ ...table, orderingEnabled: true, invalidTableAccess: false });
  // Without acceso the table's menu still opens, but it takes no orders.
  expect(visit("?mesa=4")).toMatchObject({ ...table, orderingEnabled: false, invalidTableAccess: true });
});

test("a menu takes orders only where the cloud says so, whatever the store keeps about it", () => {
  const closed = { orderingRequested: true, orderingEnabled: false, deliveryOrderingEnabled: false };
  expect(visit("", null)).toMatchObject({ ...closed, settings: { authoritativeDeliveryQuotesReady: false } });
  // One unknown version makes the whole answer unverified, so ordering closes although
  // transactionalOrdering is true in it.
  expect(visit("", { ...cloud, capabilityVersion: "2" })).toMatchObject(closed);
  expect(visit("", { ...cloud, onlineOrdering: { status: "paused" } })).toMatchObject(closed);
  const shop = { ...menu, businessType: "retail" };
  // The address has a code but no key. It isn't reported as invalid, because that, like both kinds
  // of menu, requires an enabled restaurant.
  expect(visit("?mesa=4", cloud, shop)).toMatchObject({
    isTableMenu: false,
    isDeliveryMenu: false,
    invalidTableAccess: false,
  });
});

test("guests of a menu that was published before have today's prices for deliveries, and ask for a table if they may now", () => {
  const delivery = { deliveryOrderingEnabled: true, deliveryPricing: { enabled: true, maxRadiusKm: 5 } };
  const older = { ...menu, restaurant: { ...menu.restaurant, deliveryOrderingEnabled: false } };
  // This answer has no delivery part, so the published false stands. With the part below, the
  // cloud's true replaces it.
  expect(visit("", cloud, older)).toMatchObject({ orderingEnabled: false });
  const guestFlow = { enabled: true, publicReservationsEnabled: true };
  expect(visit("", { ...cloud, delivery, guestFlow }, older)).toMatchObject({
    orderingEnabled: true,
    settings: { deliveryPricing: { enabled: true, maxRadiusKm: 5 }, guestFlow },
  });
});

test("a table's address leads to the delivery menu, and stays with whoever goes on in the menu", () => {
  // Both table parameters go, and the fragment stays.
  expect(buildRestaurantDeliveryMenuUrl("/menu?mesa=4&acceso=k#postres")).toBe("/menu?servicio=domicilio#postres");
  expect(buildRestaurantDeliveryMenuUrl(at("menu"))).toBe(at("menu?servicio=domicilio"));
  expect(buildRestaurantDeliveryMenuUrl("https://")).toBe("");
  // The current table replaces the 9 in the link, its key comes along, and the unrelated x is left
  // behind.
  expect(carryRestaurantMenuParams("/plato?mesa=9", at("?mesa=4&acceso=k&x=1"))).toBe("/plato?mesa=4&acceso=k");
});
