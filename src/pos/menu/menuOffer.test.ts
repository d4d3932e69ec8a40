import { expect, test } from "vitest";
import { compareCloudTime } from "../../core/backend/cloudTime";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { describeProduct } from "../../goods/model/productTexts";
import { applyInventoryPlan, buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import type { CartLine } from "../../sales/records/cartLine";
import { applyCartPriceEdit } from "../../sales/records/cartLinePrice";
import { addProductToCart } from "../cart/addProductToCart";
import { followMenuPrices, offerDish } from "./menuOffer";

const trout: InventoryProduct = { id: "trout", name: "Trucha", price: 42_000 };
const beer: InventoryProduct = { id: "beer", name: "Cerveza", price: 9_000 };
const platter: InventoryProduct = { id: "platter", name: "Picada", price: 60_000 };
const inventory = [trout, beer, platter];

const always = { id: "deal", label: "Hora feliz", start: "00:00", end: "24:00", price: 7_000 };
const menu = {
  hour: "",
  restaurant: {
    productGastronomyProfiles: [
      { productId: "trout", channelPrices: { table: 44_000 } },
      { productId: "beer", schedulePrices: [always] },
      { productId: "platter", comboItems: [{ productId: "trout" }, { productId: "beer" }] },
    ],
  },
};
const addonsSelected = [{ name: "Limón", price: 500 }];
const line = (dish: InventoryProduct, price: number, details: Partial<CartLine> = {}): CartLine => ({
  id: dish.id,
  name: dish.name,
  cost: 0,
  quantity: 1,
  price,
  ...details,
});

test("a cart costs what the menu says where it is served, and keeps what was agreed on", () => {
  const cart = [
    line(trout, 42_500, { addonsSelected }),
    line(trout, 40_000),
    line(beer, 9_000),
    line(beer, 9_000, { manual: true }),
  ];
  const charge = (lines: CartLine[], serviceMode: "table" | "counter") =>
    followMenuPrices(lines, { menu, serviceMode, inventory });
  const atTable = charge(cart, "table");
  expect(atTable.map(({ price }) => price)).toEqual([44_500, 40_000, 7_000, 9_000]);
  expect(charge(atTable, "table")).toBe(atTable);
  expect(charge(atTable, "counter").map(({ price }) => price)).toEqual([42_500, 40_000, 7_000, 9_000]);
});

test("a combo is sold out with one of its dishes, at the till too, and a dish that stays as it was is the same", () => {
  const offer = (dish: InventoryProduct, stock: readonly InventoryProduct[]) =>
    offerDish(dish, { menu, serviceMode: "table", inventory: stock });
  expect(offer(trout, inventory)).toBe(offer(trout, [...inventory]));
  expect(offer(platter, inventory).restaurantSoldOut).toBe(false);
  expect(offer(platter, [trout, { ...beer, restaurantSoldOut: true }, platter]).restaurantSoldOut).toBe(true);
});

test("at the till a dish costs what its recipe does, a size what somebody typed for it, and a combo brings its drink", () => {
  const recipe = {
    enabled: true,
    ingredients: [{ groupId: "pantry", componentId: "fish", quantity: 1, unitCost: 8_000 }],
  };
  const sizes = [
    { name: "Entera", price: 50_000, cost: 0, hasDifferentCost: true },
    { name: "Familiar", price: 90_000, cost: 21_000, hasDifferentCost: true },
  ];
  const pizza = { id: "pizza", name: "Pizza", cost: 6_000, variants: sizes };
  const picnic = { id: "picnic", name: "Picnic", price: 30_000 };
  const stock: InventoryProduct[] = [
    { ...trout, cost: 1, variants: sizes },
    { ...beer, cost: 2_500, stock: 3 },
    platter,
    pizza,
    picnic,
    { id: "pantry", name: "Despensa", componentItems: [{ id: "fish", stock: 3 }] },
  ];
  const [, , combo] = menu.restaurant.productGastronomyProfiles;
  const ownRecipe = { productId: "picnic", recipe, comboItems: [{ productId: "beer" }] };
  const restaurant = { productGastronomyProfiles: [{ productId: "trout", recipe }, combo, ownRecipe] };
  const shop = { inventory: stock, restaurantMode: true, customOrdersEnabled: false, campaigns: [] };
  const addToCart = (dish: InventoryProduct, variantId?: string) => {
    const offer = offerDish(dish, { menu: { restaurant, hour: "" }, serviceMode: "counter", inventory: stock });
    const context = { ...shop, cart: [], paymentMethod: "Efectivo", campaignDecision: "" as const };
    return addProductToCart(context, offer, variantId ? { variantId } : undefined).cart;
  };
  const [fish] = stock as [InventoryProduct];
  const costs = [
    addToCart(fish, "Entera"),
    addToCart(fish, "Familiar"),
    addToCart(pizza, "Entera"),
    addToCart(platter),
    addToCart(picnic),
  ].map(([line]) => line?.cost);
  expect(costs).toEqual([8_000, 21_000, 6_000, 10_500, 10_500]);
  const plan = buildInventoryPlan({ itemsToSell: addToCart(platter), activeInventory: stock });
  expect(applyInventoryPlan(stock, plan).find(({ id }) => id === "beer")?.stock).toBe(2);
});

test("a dish from the time when the store was a shop is there at the till as well", () => {
  const bread = { id: "bread", name: "Pan", price: 900, stock: 0, madeToOrder: false, allowSaleWithoutStock: false };
  const offer = offerDish(bread, { menu, serviceMode: "table", inventory: [bread] });
  expect(describeProduct(offer, 0)).toMatchObject({ isSoldOut: false, availability: "Disponible" });
});

test("a sale at the counter takes what the menu's recipe says, and the dish's own where the menu has none", () => {
  const needs = { groupId: "pantry", componentId: "potato", quantity: 1 };
  const soup = { id: "soup", name: "Sopa", componentStockEnabled: true, componentRequirements: [needs] };
  const pantry = { id: "pantry", name: "Despensa", componentItems: [{ id: "potato", stock: 3 }] };
  const recipe = { enabled: true, yieldQuantity: 4, ingredients: [needs] };
  const sell = (dish: InventoryProduct, profile: object) => {
    const stock = [dish, pantry];
    const restaurant = { productGastronomyProfiles: [{ productId: dish.id, ...profile }] };
    const offer = offerDish(dish, { menu: { restaurant, hour: "" }, serviceMode: "counter", inventory: stock });
    const shop = { inventory: stock, restaurantMode: true, customOrdersEnabled: false, campaigns: [] };
    const { cart } = addProductToCart({ ...shop, cart: [], paymentMethod: "Efectivo", campaignDecision: "" }, offer);
    const plan = buildInventoryPlan({ itemsToSell: cart, activeInventory: stock });
    return applyInventoryPlan(stock, plan).find(({ id }) => id === "pantry")?.componentItems?.[0]?.stock;
  };
  expect([sell(soup, { recipe }), sell(trout, { recipe }), sell(soup, {}), sell(trout, {})]).toEqual([
    2.75, 2.75, 2, 3,
  ]);
});

test("a till whose clock is an hour slow ends the happy hour with everybody else", () => {
  const expiresAt = Date.parse("2026-03-05T21:00:00.000Z");
  const accessToken = `.${btoa(JSON.stringify({ exp: expiresAt / 1000 }))}.`;
  const toClock = (time: number) => new Date(time).toISOString().slice(11, 16);
  // It began half an hour before the till's time, and ended half an hour after it.
  const hour = { start: toClock(Date.now() - 1_800_000), end: toClock(Date.now() + 1_800_000) };
  const productGastronomyProfiles = [{ productId: "beer", schedulePrices: [{ ...always, ...hour }] }];
  const sell = (lateMs: number) => {
    compareCloudTime({ toJSON: () => ({ stsTokenManager: { accessToken, expirationTime: expiresAt - lateMs } }) });
    const restaurant = { productGastronomyProfiles, timeZone: "UTC" };
    return offerDish({ ...beer }, { menu: { restaurant, hour: "" }, serviceMode: "counter", inventory }).price;
  };
  expect([sell(0), sell(3_600_000), sell(0)]).toEqual([7_000, 9_000, 7_000]);
});

test("what is weighed costs its weight: half a kilogram isn't taken for a whole one at half the price", () => {
  const cheese = { id: "cheese", name: "Queso", price: 20_000, weightPricingEnabled: true };
  const stock = [cheese];
  const sell = (weightQuantity: number, offer: object) => {
    const restaurant = { productGastronomyProfiles: [{ productId: "cheese", schedulePrices: [offer] }] };
    const occasion = { menu: { restaurant, hour: "" }, serviceMode: "counter" as const, inventory: stock };
    const shop = { inventory: stock, restaurantMode: true, customOrdersEnabled: false, campaigns: [] };
    const context = { ...shop, cart: [], paymentMethod: "Efectivo", campaignDecision: "" as const };
    const { cart } = addProductToCart(context, offerDish({ ...cheese }, occasion), { weightQuantity });
    return followMenuPrices(cart, occasion).map(({ price, weightUnitPrice }) => [price, weightUnitPrice]);
  };
  const halfPrice = { ...always, price: 10_000 };
  expect(sell(0.5, { ...halfPrice, enabled: false })).toEqual([[10_000, 20_000]]);
  expect(sell(2, halfPrice)).toEqual([[20_000, 10_000]]);
  // The hour of half the price begins while it lies on the scale.
  const weighed = line(cheese, 10_000, { weightPricingEnabled: true, weightQuantity: 0.5, weightUnitPrice: 20_000 });
  const restaurant = { productGastronomyProfiles: [{ productId: "cheese", schedulePrices: [halfPrice] }] };
  const now = { menu: { restaurant, hour: "half" }, serviceMode: "counter" as const, inventory: stock };
  expect(followMenuPrices([weighed], now)).toMatchObject([{ price: 5_000, weightUnitPrice: 10_000 }]);
});

test("a price that was agreed at the counter stays, also where the menu has the same for another hour", () => {
  const restaurant = {
    productGastronomyProfiles: [{ productId: "beer", schedulePrices: [{ ...always, enabled: false }] }],
  };
  const occasion = { menu: { restaurant, hour: "" }, serviceMode: "counter" as const, inventory };
  const charge = (price: number) =>
    followMenuPrices([applyCartPriceEdit(line(beer, 9_000), price)], occasion)[0]?.price;
  expect([charge(7_000), charge(9_000)]).toEqual([7_000, 9_000]);
});
