/*
 * These tests price carts with `priceCart` against small stores held in memory, and check both the
 * sums and the Spanish messages that refused orders carry. Each test builds its own shop from a
 * store record, the settings derived from it, a fixed time and a function that lists the products.
 * The restaurant stores are spread copies of the shared `store`. The test of weighed meat also
 * follows the product through the published snapshot and the storefront catalog, so that the menu
 * and the price rules are held to the same extras.
 */
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { buildPublicCatalogSnapshot } from "../../src/catalog/snapshot/buildSnapshot";
import { toStorefrontCatalog } from "../../src/catalog/snapshot/storefrontCatalog";
import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { priceCart } from "./priceCart";

// As on the servers of a Firebase project.
beforeAll(() => void vi.stubEnv("TZ", "UTC"));
afterAll(() => void vi.unstubAllEnvs());

/**
 * The campaign starts and ends on the same date, so it lasts one day. The orders for shirts are
 * priced on 5 June, after its end, and therefore at full price.
 */
const store = {
  id: "s1",
  name: "Café Alma",
  promotionCampaigns: [{ id: "mayo", percentage: 10, startsAt: "2026-05-31", endsAt: "2026-05-31" }],
};
const soap: InventoryProduct = { id: "soap", storeId: "s1", name: "Jabón", price: 5_000, stock: 5 };

// Days in Colombia begin at 05:00 UTC, so 31 May lasts there until 04:59 UTC on 1 June. By the
// server's UTC date, the first row would wrongly get the 10% off and the third would wrongly lose
// it.
test.each([
  { now: "2026-05-31T04:59:00.000Z", total: 5_000 },
  { now: "2026-05-31T05:00:00.000Z", total: 4_500 },
  { now: "2026-06-01T04:59:00.000Z", total: 4_500 },
  { now: "2026-06-01T05:00:00.000Z", total: 5_000 },
])("a campaign's days are the store's own, wherever the server is: $total at $now", ({ now, total }) => {
  const place = { ownerUid: "ana", storeId: "s1" };
  const settings = buildCatalogStoreSettings(store);
  const shop = { store, settings, place, now, isRestaurant: false, listProducts: () => [soap] };
  expect(priceCart(shop, { items: [{ productId: "soap", quantity: 1 }] }, { channel: "pickup" }).subtotal).toBe(total);
});

test("guests order as many portions as the ingredients allow, and read which dish has none left", () => {
  const needs = (quantity: number) => ({
    enabled: true,
    ingredients: [{ groupId: "pantry", componentId: "rice", quantity }],
  });
  const restaurant = {
    enabled: true,
    productGastronomyProfiles: [
      { productId: "paella", recipe: needs(2) },
      { productId: "rice", recipe: needs(1) },
    ],
  };
  const grill = { ...store, businessType: "restaurant", restaurant };
  // The dishes have no stock of their own. What can be ordered follows from the 3 units of rice in
  // the pantry.
  const dish = (id: string, name: string): InventoryProduct => ({ id, storeId: "s1", name, price: 1_000, stock: 0 });
  const pantry = { ...dish("pantry", "Despensa"), componentItems: [{ id: "rice", name: "Arroz", stock: 3 }] };
  // Returns a function instead of pricing at once, because `toThrow` has to make the call itself
  // to catch the refusal.
  const order = (...items: [productId: string, quantity: number][]) => {
    const shop = {
      store: grill,
      settings: buildCatalogStoreSettings(grill),
      place: { ownerUid: "ana", storeId: "s1" },
      now: "2026-05-31T12:00:00.000Z",
      isRestaurant: true,
      listProducts: () => [dish("paella", "Paella"), dish("rice", "Arroz con leche"), pantry],
    };
    const wishes = items.map(([productId, quantity]) => ({ productId, quantity }));
    return () => priceCart(shop, { items: wishes }, { channel: "pickup" }).lines.length;
  };
  const details = { productId: "paella", variantId: "", unitsLeft: 1 };
  // Two portions need 4 units of rice and there are 3, so one portion is left.
  expect(order(["paella", 2])).toThrow(expect.objectContaining({ message: "De Paella solo queda 1 unidad." }));
  expect(order(["paella", 2])).toThrow(expect.objectContaining({ details: expect.objectContaining(details) }));
  // Uses up the rice exactly: 2 + 1 = 3.
  expect(order(["paella", 1], ["rice", 1])()).toBe(2);
  // Enough for each of them alone.
  expect(order(["paella", 1], ["rice", 2])).toThrow("Ya no alcanza para Arroz con leche. Quítalo o pide menos.");
});

test("buyers of two designs that are printed on the same shirts read which one there is no shirt left for", () => {
  const design = (id: string, name: string): InventoryProduct => ({
    id,
    name,
    storeId: "s1",
    price: 40_000,
    componentStockEnabled: true,
    componentGroupId: "shirts",
    componentRequirements: [{ groupId: "shirts", componentId: "blank", quantity: 1 }],
  });
  const shirts = { id: "shirts", storeId: "s1", name: "Camisetas", inventoryItemType: "component_group" as const };
  const blank = { id: "blank", name: "Blanca M", stock: 2 };
  const shop = {
    store,
    settings: buildCatalogStoreSettings(store),
    place: { ownerUid: "ana", storeId: "s1" },
    now: "2026-06-05T12:00:00.000Z",
    isRestaurant: false,
    listProducts: () => [design("moon", "Luna"), design("sun", "Sol"), { ...shirts, componentItems: [blank] }],
  };
  const order = (moons: number, suns: number) => () => {
    // The order of the keys matters: the moons come first and claim their shirts, so a shortage
    // shows up at the suns.
    const items = Object.entries({ moon: moons, sun: suns }).map(([productId, quantity]) => ({ productId, quantity }));
    return priceCart(shop, { items }, { channel: "pickup" }).subtotal;
  };
  expect(order(1, 1)()).toBe(80_000);
  expect(order(2, 1)).toThrow("Ya no alcanza para Sol. Quítalo o pide menos.");
  // Three moons exceed the 2 shirts by themselves, so the first line is refused with a count
  // before the suns are looked at.
  expect(order(3, 1)).toThrow("De Luna solo quedan 2 unidades.");
});

test("meat by the gram is ordered in the cut that a buyer wants, and with nothing that would cost something for each gram", () => {
  // The first extra is free for buyers but costs the store 200, which would be counted for each
  // gram. The second would add 3,000 to the price of each gram.
  const addons = [
    { id: "thin", name: "En bistec", price: 0, capital: 200, profit: -200 },
    { id: "spiced", name: "Adobada", price: 3_000 },
  ];
  const weighed = { weightPricingEnabled: true, weightPricingUnit: "g" as const, madeToOrder: true };
  const beef: InventoryProduct = { id: "beef", storeId: "s1", name: "Lomo", price: 40, cost: 25, addons, ...weighed };
  const productGastronomyProfiles = [{ productId: "beef", modifierMinimum: 1 }];
  const grill = { ...store, businessType: "restaurant", restaurant: { enabled: true, productGastronomyProfiles } };
  const published = buildPublicCatalogSnapshot({ uid: "ana", store: grill, inventoryItems: [beef] });
  // `toMatchObject` compares the lengths of arrays, so a list with this one entry also proves that
  // the paid extra is absent.
  const thin = [expect.objectContaining({ id: "thin" })];
  const menu = { addons: thin, restaurantMenu: { modifierMinimum: 1 } };
  expect(published.products).toMatchObject([menu]);
  // An earlier version published all extras, and the next one none.
  const [product] = published.products;
  const older = { ...published, products: [{ ...product, addons }] } as typeof published;
  expect(toStorefrontCatalog(older).items).toMatchObject([menu]);

  const shop = {
    store: grill,
    settings: buildCatalogStoreSettings(grill),
    place: { ownerUid: "ana", storeId: "s1" },
    now: "2026-06-05T12:00:00.000Z",
    isRestaurant: true,
    listProducts: () => [beef],
  };
  const order = (...addonIds: string[]) => {
    const { lines, subtotal } = priceCart(
      shop,
      { items: [{ productId: "beef", quantity: 500, addonIds }] },
      { channel: "pickup" },
    );
    return [subtotal, lines[0]?.cost];
  };
  // 500 g at 40 each make 20,000, and the cost stays 25 a gram without the extra's 200. The empty
  // choice passes despite the minimum of 1, because weighed goods are refused only for too many
  // extras or unknown ones.
  for (const addonIds of [["thin"], []]) expect(order(...addonIds)).toEqual([20_000, 25]);
  expect(() => order("spiced")).toThrow("Elige de nuevo las adiciones de Lomo.");
});
