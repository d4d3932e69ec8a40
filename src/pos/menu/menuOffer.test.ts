import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { applyInventoryPlan, buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import type { CartLine } from "../../sales/records/cartLine";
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
