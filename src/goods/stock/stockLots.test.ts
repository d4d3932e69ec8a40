/*
 * Pins down the order in which units are sold and the price that follows from it, then the lots
 * that a product gets at the start and when its stock is raised. The expected numbers rest on one
 * rule: stock is what counts, and whatever the lots hold beyond it has been sold. Stock beyond the
 * lots is sold before them, at the product's own price.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, StockLot } from "../model/productRecord";
import { buildEditorStockLots, buildInitialStockLots } from "./newStockLots";
import { listStockLotEntries } from "./stockLotBreakdown";
import { applyStockLotPricing, reconcileStockLotPricing } from "./stockLotPricing";

const NOW = "2026-05-04T15:00:00.000Z";

const older: StockLot = { id: "a", quantity: 9, remaining: 4, cost: 60, price: 120, createdAt: "2026-01-01T00:00:00Z" };
/**
 * Without a stored remaining, its quantity of 6 counts as unsold; with the older lot's 4 that
 * makes the stock of 10.
 */
const newer: StockLot = { id: "b", quantity: 6, cost: 70, price: 140, createdAt: "2026-02-01T00:00:00Z" };
const coffee: InventoryProduct = { id: "coffee", name: "Café", stock: 10, cost: 50, price: 100 };

function describe(product: InventoryProduct) {
  const entries = listStockLotEntries(product);
  return entries.map(({ id, remaining, active }) => `${id} ${remaining}${active ? " active" : ""}`);
}

// At 3 units, 7 of the lots' 10 are gone: 4 from a and 3 from b, so b sets the price. At 0 no lot
// is active, and the product's 100 applies again.
test.each([
  { stock: 10, entries: ["a 4 active", "b 6"], price: 120 },
  { stock: 12, entries: ["legacy: 2 active", "a 4", "b 6"], price: 100 },
  { stock: 7, entries: ["a 1 active", "b 6"], price: 120 },
  { stock: 3, entries: ["a 0", "b 3 active"], price: 140 },
  { stock: 0, entries: ["a 0", "b 0"], price: 100 },
])("of $stock units, the oldest sell first and set the price", ({ stock, entries, price }) => {
  // Stored out of order, as the cloud may give them.
  const product = { ...coffee, stock, stockLots: [newer, older] };
  expect(describe(product)).toEqual(entries);
  expect(applyStockLotPricing(product)).toMatchObject({ price, stockLots: [newer, older] });
});

test("a lot without a readable date sells first, and of two equally old ones the first", () => {
  const undated = { ...older, id: "undated", createdAt: "?" };
  const twin = { ...older, id: "twin" };
  // Of 3 units 2 are sold. An unreadable date counts as time 0, and sorting keeps the given order
  // for equal times, so a goes before twin.
  const lots = [older, twin, undated].map((lot) => ({ ...lot, remaining: 1 }));
  expect(describe({ ...coffee, stock: 1, stockLots: lots })).toEqual(["undated 0", "a 0", "twin 1 active"]);
});

const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camisa",
  stock: 5,
  cost: 50,
  price: 100,
  variants: [
    { id: "s", name: "S", stock: 3, hasDifferentCost: false, cost: "", price: "" },
    { id: "m", name: "M", stock: 2, hasDifferentCost: true, cost: 55, price: 110 },
    { id: "l", name: "L", stock: 0 },
  ],
};

test("a product starts with a lot for each variant that it has units of", () => {
  expect(buildInitialStockLots(shirt, NOW).stockLots).toMatchObject([
    { id: "initial-s", variantId: "s", quantity: 3, remaining: 3, cost: 50, price: 100, status: "active_price" },
    { id: "initial-m", variantId: "m", quantity: 2, remaining: 2, cost: 55, price: 110, activatedAt: NOW },
  ]);
  // No variant opts out of components here, so none has units that could come in a lot.
  expect(buildInitialStockLots({ ...shirt, componentStockEnabled: true }, NOW)).toEqual({});
});

test("lots of a variant that is gone stay, and one that follows its product's price goes on doing so", () => {
  const gone = { ...older, variantId: "xl" };
  const { stockLots = [] } = buildInitialStockLots(shirt, NOW);
  const settled = reconcileStockLotPricing({ ...shirt, stockLots: [gone, ...stockLots] });
  // No scope claims the lot of a missing variant, so settling passes it through as it was.
  expect(settled.stockLots?.[0]).toEqual(gone);
  // Lot and variant agree on 50 and 100, so just the active lot's id is added and hasDifferentCost
  // stays false.
  expect(settled.variants?.[0]).toEqual({ ...shirt.variants?.[0], stockPriceLotActiveId: "initial-s" });
});

test("raised stock comes as a lot, once, and units of a new variant need none", () => {
  const origin = { createdAt: NOW, lotIdPrefix: "editor-1" };
  const variants = [
    { id: "s", name: "S", stock: 5, hasDifferentCost: true, cost: 80, price: 160 },
    { id: "xl", name: "XL", stock: 4 },
  ];
  const { stockLots } = buildEditorStockLots(shirt, { ...shirt, variants }, origin);
  // Raising s from 3 to 5 gives a lot of 2, which waits behind the 3 units that no lot covers.
  const added = { id: "editor-1-s", quantity: 2, cost: 80, price: 160, status: "pending_price_activation" };
  expect(stockLots).toMatchObject([added]);
  // The lot is already there under the same prefix, so repeating the edit adds no second one.
  expect(buildEditorStockLots({ ...shirt, stockLots }, { ...shirt, variants }, origin).stockLots).toEqual(stockLots);
});
