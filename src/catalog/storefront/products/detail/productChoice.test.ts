/*
 * Checks how a buyer's choice of variant and add-ons turns into a price, an availability, a limit
 * on the amount and a label for the main button. Most cases go through `readProductChoice`, which
 * combines the product with the selection. The others check the selection that a product opens
 * with, and the button's label, which is built from the modifier check inside the choice. Each
 * case starts from the same plain product and overrides only the fields that matter to it.
 */
import { expect, test } from "vitest";
import type { ProductOffer, StorefrontProduct } from "../../storefrontProps";
import { beginSelection, describeAddAction, readProductChoice } from "./productChoice";

const nothing = { variantId: "", addonIds: [] };
const coffee = { id: "cafe", name: "Café", price: 10_000, stock: 5, variants: [], addons: [] };
/**
 * The cast lets a case give only the fields that the tested functions read, and also values that
 * `Partial` alone would not accept.
 */
const make = (fields: Partial<StorefrontProduct> = {}) => ({ ...coffee, ...fields }) as unknown as StorefrontProduct;
/**
 * The default terms agree with the default product: 15% off 10,000 saves 1,500 and leaves 8,500.
 */
const offer = (fields: Partial<ProductOffer>): ProductOffer => ({
  price: 8_500,
  regularPrice: 10_000,
  savings: 1_500,
  percentage: 15,
  badge: "Oferta -15%",
  ...fields,
});

// Stock is rounded down to whole units, so 2.7 gives 2 and 0.7 gives 0. With 0 units the product
// is unavailable, but `mostUnits` is still 1, because the limit is kept at 1 or more. The sold-out
// mark wins over a stock of 24.
test.each([
  { name: "counts whole units alone", product: { stock: 2.7 }, isAvailable: true, mostUnits: 2 },
  { name: "can be gone", product: { stock: 0 }, isAvailable: false, mostUnits: 1 },
  { name: "can be less than a whole unit", product: { stock: 0.7 }, isAvailable: false, mostUnits: 1 },
  {
    name: "doesn't count once the store says that it is sold out",
    product: { stock: 24, restaurantSoldOut: true },
    isAvailable: false,
    mostUnits: 1,
  },
  {
    name: "isn't asked for what is made to order",
    product: { stock: 0.5, madeToOrder: true },
    isAvailable: true,
    mostUnits: 99,
  },
  {
    name: "may be asked for in grams, and lasts as long as in kilograms",
    product: { stock: 0, madeToOrder: true, weightUnit: "g" },
    isAvailable: true,
    mostUnits: 99_000,
  },
])("stock $name", ({ product, isAvailable, mostUnits }) => {
  expect(readProductChoice(make(product), nothing)).toMatchObject({ isAvailable, mostUnits });
});

// The first variant with at least one unit is opened. If none has one, it is the first of the
// list, and without variants the id stays empty.
test.each([
  { stocks: [0, 3], opened: "1" },
  { stocks: [0, 0], opened: "0" },
  { stocks: [], opened: "" },
])("of variants with a stock of $stocks it opens with '$opened'", ({ stocks, opened }) => {
  // The id is the position in the list, so the expected "1" means the second variant.
  const variants = stocks.map((stock, place) => ({ id: `${place}`, name: `Talla ${place}`, stock }));
  expect(beginSelection(make({ variants } as object)).variantId).toBe(opened);
});

test("the chosen variant has a price and a stock of its own", () => {
  // The variant's 14,000 replaces the product's 10,000, and the add-on brings it to 14,500. Its
  // stock of 1 also replaces the product's 5.
  const large = { id: "l", name: "Grande", price: 14_000, stock: 1 };
  const product = make({ variants: [large], addons: [{ id: "x", name: "Azúcar", price: 500 }] });
  const choice = readProductChoice(product, { variantId: "l", addonIds: ["x"] });
  expect(choice).toMatchObject({ price: 14_500, regularPrice: undefined, mostUnits: 1 });
});

// With the add-on the normal price is 12,000. The percentage applies to all of it, which gives
// 10,200, while a fixed price covers only the product: 7,000 + 2,000 = 9,000. A fixed price of
// 11,000 is above the normal 10,000, so the buyer pays 10,000 and there is no regular price to
// strike out.
test.each([
  { name: "takes its share of the price", terms: {}, addonIds: [], price: 8_500, regularPrice: 10_000 },
  { name: "also of the add-ons", terms: {}, addonIds: ["x"], price: 10_200, regularPrice: 12_000 },
  {
    name: "may be a price",
    terms: { type: "fixed_price", price: 7_000 },
    addonIds: [],
    price: 7_000,
    regularPrice: 10_000,
  },
  {
    name: "that doesn't pay for add-ons",
    terms: { type: "fixed_price", price: 7_000 },
    addonIds: ["x"],
    price: 9_000,
    regularPrice: 12_000,
  },
  {
    name: "never makes it dearer, and says nothing then",
    terms: { type: "fixed_price", price: 11_000 },
    addonIds: [],
    price: 10_000,
    regularPrice: undefined,
  },
] as const)("an offer $name", ({ terms, addonIds, price, regularPrice }) => {
  const product = make({ addons: [{ id: "x", name: "Queso", price: 2_000 }], promotionPresentation: offer(terms) });
  expect(readProductChoice(product, { variantId: "", addonIds })).toMatchObject({ price, regularPrice });
});

test("half a peso goes the same way here as on the product's card", () => {
  // 15% off 4,550 is 3,867.5. The result has to be the 3,867 of the offer itself, or the price
  // would change by a peso when the product is opened.
  const product = make({ price: 4_550, promotionPresentation: offer({ price: 3_867 }) });
  expect(readProductChoice(product, nothing).price).toBe(3_867);
});

test("the main button says what is missing, or what it does", () => {
  const addons = ["a", "b", "c"].map((id) => ({ id, name: id, price: 0 }));
  // With a minimum and a maximum of 2, one add-on is still missing one, two are right and three
  // are one too many.
  const dish = make({ addons, restaurantMenu: { modifierMinimum: 2, modifierMaximum: 2 } });
  const read = (addonIds: string[], isRestaurant = true) =>
    describeAddAction(readProductChoice(dish, { variantId: "", addonIds }).modifiers, isRestaurant);
  expect([read([]), read(["a"]), read(["a", "b"]), read(["a", "b", "c"])]).toEqual([
    "Elige 2 adiciones",
    "Elige 1 adición",
    "Agregar al pedido",
    "Quita 1 adición",
  ]);
  // The same check gets other words outside a restaurant, both for the add-ons and for the
  // finished choice.
  expect([read(["a"], false), read(["a", "b"], false)]).toEqual(["Elige 1 modificador", "Agregar al carrito"]);
});
