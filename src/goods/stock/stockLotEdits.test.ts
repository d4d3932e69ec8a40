/*
 * Checks how correcting or deleting a lot moves stock, lots and prices, by passing small products
 * through the edit functions and comparing the patch that comes back. An entry is first opened
 * from a product's own listing, because the edits compare it with a fresh listing before they
 * change anything. Opening it from one product and editing another therefore plays the case of
 * stock that moved in between.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, StockLot } from "../model/productRecord";
import { listStockLotEntries } from "./stockLotBreakdown";
import { deleteStockLot, editStockLot, type StockLotValues } from "./stockLotEdits";

const lot: StockLot = { id: "a", quantity: 10, remaining: 6, cost: 60, price: 120, createdAt: "2026-01-01T00:00:00Z" };
/**
 * Of the lot's 10 units 4 are sold. The 6 left explain 6 of the stock of 8, and the other 2 are
 * listed as "legacy:".
 */
const coffee: InventoryProduct = { id: "coffee", name: "Café", stock: 8, cost: 50, price: 100, stockLots: [lot] };

function openLot(product: InventoryProduct, wanted: string) {
  const entry = listStockLotEntries(product).find(({ id }) => id === wanted);
  if (!entry) throw new Error(`No lot ${wanted}`);
  return entry;
}

const edit = (product: InventoryProduct, id: string, values: StockLotValues) =>
  editStockLot(product, openLot(product, id), values);

test("a corrected lot changes the stock by as much, and keeps what was sold of it", () => {
  // From 10 to 4 is a change of -6, so the stock falls from 8 to 2, and the 4 sold units use up
  // the whole lot.
  const corrected = edit(coffee, "a", { quantity: "4", cost: "65", price: "130" });
  expect(corrected).toMatchObject({
    stock: 2,
    stockLots: [{ quantity: 4, remaining: 0, cost: 65, status: "depleted" }],
  });
});

test("a corrected lot changes its own variant, and no other", () => {
  const variants = ["s", "m", "l"].map((id) => ({ id, name: id.toUpperCase(), stock: 6 }));
  const stockLots = variants.map(({ id }) => ({ ...lot, id: `lot-${id}`, variantId: id }));
  const sized = { ...coffee, stock: 18, variants, stockLots };
  const corrected = edit(sized, "lot-m", { quantity: 12, cost: 60, price: 120 });
  expect(corrected.variants?.map(({ id, stock }) => [id, stock])).toEqual([
    ["s", 6],
    ["m", 8],
    ["l", 6],
  ]);
  expect(corrected.stockLots?.map(({ quantity }) => quantity)).toEqual([10, 12, 10]);
  expect(corrected.stock).toBe(20);
});

test("units before all lots are corrected with the cost and price of their product or variant", () => {
  expect(edit(coffee, "legacy:", { quantity: 1, cost: 55, price: 110 })).toMatchObject({
    stock: 7,
    cost: 55,
    price: 110,
  });
  // The variant starts out following its product's price; a cost and price of its own must turn
  // hasDifferentCost on.
  const variants = [{ id: "s", name: "S", stock: 8, hasDifferentCost: false }];
  const sized = { ...coffee, variants, stockLots: [{ ...lot, variantId: "s" }] };
  expect(edit(sized, "legacy:s", { quantity: 1, cost: 55, price: 110 })).toMatchObject({
    stock: 7,
    variants: [{ stock: 7, hasDifferentCost: true, cost: 55, price: 110 }],
  });
});

test.each([
  { units: 0, stock: 2 },
  { units: 5, stock: 5 },
])("a deleted lot takes its units along, but none of $units under codes", ({ units, stock }) => {
  // Taking the lot's 6 units from 8 leaves 2, but 5 units under codes hold the stock at 5.
  const coded = { ...coffee, barcodes: [{ code: "7701", quantity: units }] };
  expect(deleteStockLot(coded, openLot(coded, "a"))).toMatchObject({ stock, stockLots: [] });
});

const values = { quantity: 10, cost: 60, price: 120 };

test.each([
  { what: "fewer units than were sold", values: { ...values, quantity: 3 }, error: "Ya se consumieron 4 unidades" },
  { what: "no quantity", values: { ...values, quantity: " " }, error: "Ingresa cantidades y precios válidos" },
  { what: "a price below 0", values: { ...values, price: "-1" }, error: "Ingresa cantidades y precios válidos" },
  { what: "units under codes", values: { ...values, quantity: 7 }, error: "más unidades con código que stock" },
])("a lot can't be corrected to $what", ({ values, error }) => {
  // With 6 units under codes, a quantity of 7 instead of 10 would bring the stock to 5, one too
  // few.
  const coded = { ...coffee, barcodes: [{ code: "7701", quantity: 6 }] };
  expect(() => edit(coded, "a", values)).toThrow(error);
});

test("what was sold from since it was opened is looked at again first", () => {
  // With 5 in stock the lot has 5 units left, not the 6 it was opened with, so even unchanged
  // values are refused.
  const sold = { ...coffee, stock: 5 };
  expect(() => editStockLot(sold, openLot(coffee, "a"), values)).toThrow("cambiaron mientras editabas");
  expect(() => deleteStockLot(sold, openLot(coffee, "a"))).toThrow("cambiaron mientras editabas");
  expect(() => deleteStockLot(coffee, openLot(coffee, "legacy:"))).toThrow("no corresponde a un ingreso eliminable");
});
