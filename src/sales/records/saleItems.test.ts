/*
 * Pins the shape in which the lines of a sale are stored, from clean ones to old, partial or
 * senseless input. A table takes the same shirt, adds the fields of one special kind of line and
 * checks just what that kind changes. The last test carries a normalized line on into the stock
 * plan and the conflict search, because what the line remembers decides there whether components
 * move.
 */
import { expect, test } from "vitest";
import { buildInventoryPlan } from "../../goods/stock/inventoryPlan";
import { findStockConflicts } from "../../goods/stock/stockConflicts";
import { readRecipe } from "../../pos/cart/buildCartLine";
import { normalizeSaleItem, normalizeSaleItems } from "./saleItems";

const shirt = { id: "p1", name: "Camisa", price: 50_000, cost: 30_000, quantity: 1 };

test("a line keeps what was sold and nothing of the product around it", () => {
  // The price is no number and the quantity is negative; both have to come out as 0. A discount of
  // null has to count as absent, and stock and description have to vanish.
  const row = {
    ...shirt,
    stock: 8,
    description: "<p>Fresca</p>",
    price: "caro",
    quantity: -2,
    unitDiscountAmount: null,
  };
  // toEqual treats a missing key and an undefined one alike, so the optional fields left out here
  // must have no value. The one barcode given has to fill both barcode fields.
  expect(normalizeSaleItem({ ...row, variant: { id: "v1", name: "M" }, scannedBarcode: "770" })).toEqual({
    id: "p1",
    productId: "p1",
    cartKey: "",
    name: "Camisa",
    price: 0,
    cost: 30_000,
    quantity: 0,
    image: "",
    categoryId: "",
    categoryName: "",
    variantId: "v1",
    variantName: "M",
    barcodeCode: "770",
    scannedBarcode: "770",
    barcodeStockManaged: false,
    barcodeScope: "",
    addonIds: [],
    addonsSelected: [],
    customOptions: [],
    madeToOrder: false,
    allowSaleWithoutStock: false,
    notes: "",
  });
});

test.each([
  {
    kind: "typed by hand",
    line: { manual: true },
    kept: { id: "p1", productId: "", manual: true, manualCartItem: true, source: "manual_cart_item" },
  },
  {
    kind: "sold by weight",
    line: { weightPricingEnabled: true, weightQuantity: 0.25, weightUnitPrice: 8_000, weightSaleId: "w1" },
    kept: { weightPricingUnit: "kg", weightQuantity: 0.25, weightUnitCost: 0, stockQuantity: 0.25, weightSaleId: "w1" },
  },
  {
    kind: "not quite sold by weight",
    line: { weightPricingEnabled: "true", weightQuantity: 0.25 },
    kept: { weightPricingEnabled: undefined, weightQuantity: undefined, stockQuantity: undefined },
  },
  { kind: "made to order", line: { madeToOrder: true }, kept: { allowSaleWithoutStock: true } },
  { kind: "in stock", line: { allowSaleWithoutStock: true }, kept: { allowSaleWithoutStock: false } },
  {
    kind: "made of a group's components",
    line: { componentGroupId: "g1" },
    kept: { componentStockEnabled: true, componentGroupId: "g1", componentRequirements: [] },
  },
  {
    kind: "made by a recipe",
    line: {
      componentRequirements: [
        { componentGroupId: "g1", groupName: "Telas", name: "Botón", quantity: "6" },
        { componentId: "hilo", quantity: 0 },
        null,
      ],
    },
    kept: {
      componentStockEnabled: true,
      componentRequirements: [
        {
          groupId: "g1",
          componentGroupId: "g1",
          componentGroupNameSnapshot: "Telas",
          componentGroupName: "Telas",
          componentId: "Botón",
          componentName: "Botón",
          name: "Botón",
          quantity: 6,
        },
      ],
    },
  },
  {
    kind: "sent in its own package",
    line: { shippingPackageEnabled: 1, shippingWeightKg: "2" },
    kept: { shippingPackageEnabled: true, shippingWeightKg: 2, shippingHeightCm: 0 },
  },
  {
    kind: "with an extra from an old product",
    line: { addonsSelected: [{ name: "Bordado", capital: 3_000, profit: 1_000 }, "x"], addonIds: ["a", "", 0, null] },
    kept: {
      addonIds: ["a"],
      addonsSelected: [expect.objectContaining({ id: "Bordado", price: 4_000, cost: 3_000, customDescription: "" })],
    },
  },
  { kind: "with notes of its origin", line: { metadata: { from: "chat" } }, kept: { metadata: { from: "chat" } } },
  { kind: "with nothing in its metadata", line: { metadata: { at: undefined } }, kept: { metadata: undefined } },
])("a line $kind", ({ line, kept }) => {
  const item = normalizeSaleItem({ ...shirt, ...line });
  // Laying the expected fields over the item must change nothing, so a row states just the fields
  // it is about. An expected undefined passes only if the item has no value there, which is how a
  // weighing flag of "true" as text is shown to be ignored.
  expect({ ...item, ...kept }).toEqual(item);
});

test.each([
  { image: " https://a/1.jpg ", stored: "https://a/1.jpg" },
  { image: "", images: ["", "https://a/2.jpg"], stored: "https://a/2.jpg" },
  { image: "DATA:image/png;base64,AA", stored: "https://a/thumb.jpg" },
  { image: `https://a/${"x".repeat(4_096)}`, stored: "https://a/thumb.jpg" },
])("a picture inside a record gives way to its uploaded thumbnail", ({ stored, ...pictures }) => {
  // The first ref offers only a blob address, so the search has to go on to the second. The long
  // address of the last row has 10 + 4,096 = 4,106 characters, 10 over the limit.
  const refs = [{ thumbUrl: "blob:1" }, { previewUrl: "https://a/thumb.jpg" }];
  expect(normalizeSaleItem({ ...shirt, ...pictures, inventoryMediaStorage: { refs } }).image).toBe(stored);
});

test("whatever comes instead of lines does no harm", () => {
  expect(normalizeSaleItems({ 0: shirt })).toEqual([]);
  // Unreadable entries aren't dropped: each becomes an empty line of quantity 0, so the list keeps
  // its length.
  expect(normalizeSaleItems([null, "x"]).map(({ id, quantity }) => [id, quantity])).toEqual([
    ["", 0],
    ["", 0],
  ]);
});

test("what was no dish when it was sold neither takes nor gives back the components of today", () => {
  const juice = { id: "juice", name: "Jugo", stock: 3 };
  const [sold] = normalizeSaleItems([{ productId: "juice", quantity: 1, ...readRecipe(juice, undefined) }]);
  const recipe = {
    componentStockEnabled: true,
    componentRequirements: [{ groupId: "kitchen", componentId: "orange", quantity: 2 }],
  };
  const kitchen = { id: "kitchen", name: "Cocina", componentGroup: true, componentItems: [{ id: "orange", stock: 9 }] };
  // Since the sale the juice has got a recipe of 2 oranges apiece, and its own stock has gone to
  // 0.
  const activeInventory = [{ ...juice, ...recipe, stock: 0 }, kitchen];
  const lines = sold ? [sold] : [];
  // By today's recipe a void would add 1 × 2 oranges to the 9 in the kitchen, though the sale took
  // none.
  expect(buildInventoryPlan({ itemsToRestore: lines, activeInventory })).toEqual([]);
  // The sale may reach the cloud only now. It isn't held up by a stock that nobody can fill.
  expect(findStockConflicts({ itemsToSell: lines, activeInventory }).conflicts).toMatchObject([{ isGone: true }]);
  // Made to order, the same line passes with a stock of 0, where it was a conflict before.
  const madeToOrder = lines.map((line) => ({ ...line, madeToOrder: true, allowSaleWithoutStock: true }));
  expect(findStockConflicts({ itemsToSell: madeToOrder, activeInventory }).ok).toBe(true);
});
