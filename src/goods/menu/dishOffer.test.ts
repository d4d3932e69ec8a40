import { expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import { applyGastronomyProfileToProduct } from "./dishOffer";

const soup: InventoryProduct = { id: "soup", name: "Ajiaco", stock: 7 };
const kitchen: InventoryProduct = {
  id: "kitchen",
  name: "Cocina",
  componentItems: [
    { id: "chicken", stock: 3 },
    { name: "maiz", quantity: 0.3 },
  ],
};

function offer(profile: object | null, product = soup) {
  const restaurant = { productGastronomyProfiles: profile ? [{ productId: "soup", ...profile }] : [] };
  return applyGastronomyProfileToProduct({ product, restaurant, inventory: [soup, kitchen] });
}

const recipeOf = (componentId: string, quantity: number) => ({
  enabled: true,
  yieldQuantity: 4,
  ingredients: [{ componentGroupId: "kitchen", componentId, quantity, conversionFactor: 0.5 }],
});

test("a dish without a profile is cooked when it's ordered, until somebody calls it sold out", () => {
  expect(offer(null)).toEqual({ ...soup, madeToOrder: true, allowSaleWithoutStock: true, restaurantSoldOut: false });
  expect(offer(null, { ...soup, restaurantSoldOut: true })).toMatchObject({ stock: 7, madeToOrder: false });
});

test.each([
  { profile: { recipe: recipeOf("chicken", 2) }, stock: 12, reason: "" },
  { profile: { recipe: recipeOf("maiz", 0.8) }, stock: 3, reason: "" },
  { profile: { recipe: recipeOf("nobody", 2) }, stock: 0, reason: "Ingrediente agotado" },
  { profile: { recipe: recipeOf("chicken", 2), manualSoldOut: true }, stock: 0, reason: "Agotado temporalmente" },
  { profile: { recipe: { ...recipeOf("nobody", 2), enabled: false } }, stock: 7, reason: "" },
  { profile: { enabled: false, soldOutReason: "Solo los domingos" }, stock: 0, reason: "Solo los domingos" },
])("$profile leaves $stock portions: «$reason»", ({ profile, stock, reason }) => {
  expect(offer(profile)).toMatchObject({
    stock,
    restaurantSoldOut: stock === 0,
    madeToOrder: stock > 0,
    restaurantMenu: { availabilityReason: reason, timeZone: "America/Bogota" },
  });
});

test("a component that a dish needs twice is counted once, and 0.3 kg are three portions of 0.1 kg", () => {
  const [line] = recipeOf("chicken", 2).ingredients;
  expect(offer({ recipe: { ...recipeOf("chicken", 2), ingredients: [line, line] } }).stock).toBe(6);
  const chili = { enabled: true, ingredients: [{ groupId: "kitchen", componentId: "maiz", quantity: 0.1 }] };
  expect(offer({ recipe: chili }).stock).toBe(3);
});

const juice: InventoryProduct = { id: "juice", name: "Jugo", stock: 0 };
const steak: InventoryProduct = {
  id: "steak",
  name: "Churrasco",
  componentStockEnabled: true,
  componentGroupId: "kitchen",
  componentRequirements: [{ componentId: "chicken", quantity: 1 }],
};

/** A combo of a soup that takes half a chicken, a steak that takes one, and a juice. */
function offerCombo({
  soupProfile = {},
  lunchProfile = {},
  sold = {},
}: {
  soupProfile?: object;
  lunchProfile?: object;
  sold?: Partial<InventoryProduct>;
} = {}) {
  const comboItems = ["soup", "steak", "juice"].map((productId) => ({ productId }));
  const profiles = [
    { productId: "lunch", comboItems, ...lunchProfile },
    { productId: "soup", comboItems: [{ productId: "lunch" }], recipe: recipeOf("chicken", 4), ...soupProfile },
  ];
  const lunch = { id: "lunch", name: "Almuerzo" };
  const inventory = [lunch, soup, steak, { ...juice, ...sold }, kitchen];
  return applyGastronomyProfileToProduct({
    product: lunch as InventoryProduct,
    restaurant: { productGastronomyProfiles: profiles },
    inventory,
  });
}

test("a combo is there as long as its dishes are, and takes what they take", () => {
  expect(offerCombo()).toMatchObject({
    stock: 2,
    restaurantSoldOut: false,
    componentRequirements: [{ groupId: "kitchen", componentId: "chicken", quantity: 1.5 }],
  });
  const called = { restaurantSoldOut: true, restaurantMenu: { availabilityReason: "Agotado temporalmente" } };
  expect(offerCombo({ soupProfile: { manualSoldOut: true } })).toMatchObject(called);
  expect(offerCombo({ sold: { restaurantSoldOut: true } })).toMatchObject(called);
  // Served alone, the menu doesn't have it.
  expect(offerCombo({ soupProfile: { enabled: false } }).restaurantSoldOut).toBe(false);
});

test("a combo tells guests all that its dishes contain, by the names that these have now", () => {
  const { restaurantMenu } = offerCombo({
    soupProfile: { allergens: ["Apio"] },
    lunchProfile: { allergens: ["Maní"] },
  });
  expect(restaurantMenu).toMatchObject({
    allergens: ["Maní", "Apio"],
    comboItems: [{ label: "Ajiaco" }, { label: "Churrasco" }, { label: "Jugo" }],
  });
});

test("a dish that the menu says nothing of is sold out with what the inventory makes it of", () => {
  const offerSteak = (stock: number) =>
    applyGastronomyProfileToProduct({
      product: steak,
      restaurant: {},
      inventory: [steak, { ...kitchen, componentItems: [{ id: "chicken", stock }] }],
    }).restaurantSoldOut;
  expect([offerSteak(1), offerSteak(0)]).toEqual([false, true]);
});

test.each([
  { chicken: 3, large: 2, stock: 3 },
  { chicken: 0.5, large: 2, stock: 0 },
  // Nobody counts what the large one takes.
  { chicken: 0.5, large: undefined, stock: 7 },
])("a dish whose sizes have their own recipes is there as long as one of them is: %j", ({ chicken, large, stock }) => {
  const size = (name: string, quantity?: number) => {
    const recipe = quantity ? [{ groupId: "kitchen", componentId: "chicken", quantity }] : [];
    return { id: name, name, componentStockEnabled: recipe.length > 0, componentRequirements: recipe };
  };
  const product = { ...soup, componentStockEnabled: true, variants: [size("Personal", 1), size("Familiar", large)] };
  const offered = applyGastronomyProfileToProduct({
    product,
    restaurant: { productGastronomyProfiles: [{ productId: "soup" }] },
    inventory: [product, { ...kitchen, componentItems: [{ id: "chicken", stock: chicken }] }],
  });
  expect(offered).toMatchObject({ stock, restaurantSoldOut: stock === 0 });
});

test.each([
  { modifierMinimum: 3, modifierMaximum: undefined, limits: [3, 3] },
  { modifierMinimum: 3, modifierMaximum: 1, limits: [3, 3] },
  { modifierMinimum: 2.9, modifierMaximum: 5.5, limits: [2, 5] },
  { modifierMinimum: undefined, modifierMaximum: undefined, limits: [0, 1] },
])("from $modifierMinimum to $modifierMaximum modifiers are $limits", ({ limits, ...profile }) => {
  const [modifierMinimum, modifierMaximum] = limits;
  expect(offer(profile).restaurantMenu).toMatchObject({ modifierMinimum, modifierMaximum });
});

test("a price of some hours keeps the days that there are", () => {
  const happyHour = { label: "Hora feliz", kind: "happy_hour", days: ["1", 2, 9], endsOn: "2024/05/01", price: 9_000 };
  expect(offer({ schedulePrices: [happyHour] }).restaurantMenu?.schedulePrices).toEqual([
    {
      id: "price-1",
      label: "Hora feliz",
      badge: "Hora feliz",
      kind: "happy_hour",
      priority: 0,
      enabled: true,
      startsOn: "",
      endsOn: "",
      days: [1, 2],
      start: "00:00",
      end: "23:59",
      channels: [],
      price: 9_000,
    },
  ]);
});
