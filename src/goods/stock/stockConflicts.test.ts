/*
 * Checks whether the lines of a cart fit the stock together, and how many more units could still
 * be added. Both tables share one inventory that holds a case for each kind of place units come
 * from: plain stock, weight, barcodes, variants and components. The second table relies on the
 * same conflict check as the first, since the addable quantity is found by trying quantities
 * against it.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import type { StockLine } from "./lineMatching";
import { findStockConflicts, getMaxAddableQuantity } from "./stockConflicts";

/**
 * The numbers are chosen so that limits differ within one product. The cable has 8 units, but only
 * 3 under code A and 2 under B. A kit takes 4 of the 10 screws, so two kits fit and a third
 * doesn't. The combo names a group that isn't in the list.
 */
const inventory: InventoryProduct[] = [
  { id: "plain", name: "Arroz", stock: 5 },
  { id: "weighed", name: "Queso", stock: 0.3 },
  {
    id: "coded",
    name: "Cable",
    stock: 8,
    barcode: "A",
    barcodes: [
      { code: "A", quantity: 3 },
      { code: "B", quantity: 2 },
    ],
  },
  {
    id: "shirt",
    name: "Camisa",
    variants: [
      { id: "s", name: "S", stock: 2 },
      { id: "m", name: "M", stock: 1, barcodes: [{ code: "M-1", quantity: 4 }] },
    ],
  },
  { id: "cake", name: "Torta", stock: 1, madeToOrder: true },
  {
    id: "kit",
    name: "Kit",
    componentStockEnabled: true,
    componentGroupId: "parts",
    componentRequirements: [{ groupId: "parts", componentId: "screw", quantity: 4 }],
  },
  {
    id: "orphan",
    name: "Combo",
    componentStockEnabled: true,
    componentGroupId: "gone",
    componentRequirements: [{ componentId: "x", quantity: 1 }],
  },
  { id: "parts", name: "Partes", componentGroup: true, componentItems: [{ id: "screw", name: "Tornillo", stock: 10 }] },
];

/**
 * The quantity stays 1, and the weight in stockQuantity is what the line takes from the stock.
 */
const weigh = (stockQuantity: number): StockLine => ({
  id: "weighed",
  quantity: 1,
  weightPricingEnabled: true,
  stockQuantity,
});

// Each expected conflict names just the fields that its case is about. In floating point, 0.1 +
// 0.2 comes out slightly above 0.3, so that case fails unless the difference is rounded, while
// 0.301 must still be refused.
test.each<{ what: string; lines: StockLine[]; conflicts: object[] }>([
  { what: "exactly what is there", lines: [{ id: "plain", quantity: 5 }], conflicts: [] },
  {
    what: "too much in two lines together",
    lines: [{ id: "plain", quantity: 3 }, { id: "plain", quantity: 3, addonIds: ["x"] } as StockLine],
    conflicts: [{ productId: "plain", name: "Arroz", requested: 6, available: 5 }],
  },
  { what: "0.1 and 0.2 of 0.3 kilograms", lines: [weigh(0.1), weigh(0.2)], conflicts: [] },
  { what: "a little more than the weight", lines: [weigh(0.1), weigh(0.201)], conflicts: [{ available: 0.3 }] },
  {
    what: "more than a code has, though the product has more",
    lines: [{ id: "coded", barcodeCode: "A", quantity: 4 }],
    conflicts: [{ requested: 4, available: 3 }],
  },
  {
    what: "the general stock of a product whose own barcode is a code too",
    lines: [{ id: "coded", barcodeCode: "", barcode: "A", quantity: 8 }],
    conflicts: [],
  },
  {
    what: "variants, each from its own stock",
    lines: [
      { id: "shirt", variantId: "s", variantName: "S", quantity: 3 },
      { id: "shirt", variantId: "m", variantName: "M", quantity: 4 },
    ],
    conflicts: [{ productId: "shirt", name: "Camisa (S)", requested: 3, available: 2 }],
  },
  { what: "no variant of several", lines: [{ id: "shirt", quantity: 1 }], conflicts: [{ requested: 1, available: 0 }] },
  {
    what: "an unknown product",
    lines: [{ id: "gone", quantity: 1 }],
    conflicts: [{ productId: "gone", name: "Producto" }],
  },
  { what: "what is made to order", lines: [{ id: "cake", quantity: 9 }], conflicts: [] },
  {
    what: "what is made to order, but has run out",
    lines: [{ id: "cake", quantity: 9, restaurantSoldOut: true }],
    conflicts: [{ productId: "cake", available: 1 }],
  },
  {
    what: "more kits than there are screws for",
    lines: [
      { id: "kit", quantity: 2 },
      { id: "kit", quantity: 1 },
    ],
    conflicts: [{ productId: "kit", name: "Componente Tornillo", requested: 12, available: 10 }],
  },
  { what: "a recipe without its group", lines: [{ id: "orphan", quantity: 1 }], conflicts: [{ available: 0 }] },
  { what: "what was typed by hand", lines: [{ id: "manual-1", manual: true, quantity: 99 }], conflicts: [] },
])("selling $what", ({ lines, conflicts }) => {
  const found = findStockConflicts({ itemsToSell: lines, activeInventory: inventory });
  // The sale is expected to be ok exactly when no conflict is listed.
  expect(found).toMatchObject({ ok: conflicts.length === 0, conflicts });
  expect(found.conflicts).toHaveLength(conflicts.length);
});

// The 3 units of rice in the cart leave 2 of 5, and 6 leave none rather than a negative number.
// Variant M offers 4, the count of its code, and isn't reduced by what the cart takes of S. One
// kit uses 4 screws, and the 6 that remain are enough for one more. What is made to order gets the
// unlimited figure, however many are in the cart.
test.each<{ id: string; item: StockLine; itemsInCart: StockLine[]; fitting: number }>([
  { id: "plain", item: {}, itemsInCart: [{ id: "plain", quantity: 3 }], fitting: 2 },
  { id: "plain", item: {}, itemsInCart: [{ id: "plain", quantity: 6 }], fitting: 0 },
  { id: "shirt", item: { variantId: "m" }, itemsInCart: [{ id: "shirt", variantId: "s", quantity: 2 }], fitting: 4 },
  { id: "kit", item: {}, itemsInCart: [{ id: "kit", quantity: 1 }], fitting: 1 },
  { id: "cake", item: {}, itemsInCart: [{ id: "cake", quantity: 50 }], fitting: 999_999 },
])("beside $itemsInCart fit $fitting more of $id", ({ id, item, itemsInCart, fitting }) => {
  // The cast holds because each id in the table is also in the inventory.
  const product = inventory.find((each) => each.id === id) as InventoryProduct;
  expect(getMaxAddableQuantity({ product, item, itemsInCart, activeInventory: inventory })).toBe(fitting);
});
