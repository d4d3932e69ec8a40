/*
 * Checks that received units are added to today's stock instead of replacing it, both with a new
 * lot and without one. In the shared data the product goes from 10 to 15 units through a lot of 5.
 * The tests vary what the cloud has by then, or make the patch contradict itself.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductCodeEntry, ProductPatch, StockLot } from "../../goods/model/productRecord";
import { isPlainStockIncreasePatch, rebasePlainStockIncrease } from "./plainStockIncrease";
import { applyStockReceipt } from "./stockReceipt";

const revision = { stockAuditRevision: "r1", updatedAt: "2026-05-04T15:00:00.000Z" };
const firstLot: StockLot = {
  id: "a",
  quantity: 10,
  remaining: 10,
  cost: 50,
  price: 100,
  createdAt: "2026-01-01T00:00:00Z",
};
/**
 * A new lot has to be whole, with as many units remaining as came in.
 */
const newLot: StockLot = { id: "b", quantity: 5, remaining: 5, cost: 70, price: 140, createdAt: revision.updatedAt };
const stockLots = [firstLot, newLot];

const coffee: InventoryProduct = { id: "coffee", name: "Café", stock: 10, cost: 50, price: 100, stockLots: [firstLot] };
/**
 * The sizes add up to 10 units like the coffee, so the same lot and the same total of 15 fit both
 * products.
 */
const shirt: InventoryProduct = {
  ...coffee,
  variants: [
    { id: "s", name: "S", stock: 6 },
    { id: "m", name: "M", stock: 4 },
  ],
};
const sizes = (s: number, m: number) => [
  { id: "s", name: "S", stock: s },
  { id: "m", name: "M", stock: m },
];

test("units of a new lot join what other tills have left, and wait for the older ones to be sold", () => {
  // Three units were sold meanwhile, so 7 + 5 = 12 are left. The older lot still has 7 of them and
  // keeps setting the price.
  const received = applyStockReceipt({ ...coffee, stock: 7 }, coffee, { ...revision, stock: 15, stockLots });
  expect(received).toMatchObject({ ...revision, stock: 12, price: 100, stockPriceLotActiveId: "a" });
  expect(received.stockLots).toMatchObject([{ remaining: 7 }, { remaining: 5, status: "pending_price_activation" }]);
});

test("a lot sets the price at once when everything older has been sold", () => {
  // The stock of 0 means that the older lot is used up. Only the 5 new units are left, at their
  // own cost and price.
  const received = applyStockReceipt({ ...coffee, stock: 0 }, coffee, { ...revision, stock: 15, stockLots });
  expect(received).toMatchObject({ stock: 5, cost: 70, price: 140, stockPriceLotActiveId: "b" });
  expect(received.stockLots?.[1]).toMatchObject({ status: "active_price", activatedAt: newLot.createdAt });
});

test("each variant gets its own units", () => {
  // S grows by 2 and M by 3, together the lot's 5. Added to the 1 and 4 that are left, this gives
  // 3 and 7.
  const patch = { ...revision, variants: sizes(8, 7), stock: 15, stockLots };
  const received = applyStockReceipt({ ...shirt, variants: sizes(1, 4), stock: 5 }, shirt, patch);
  expect(received).toMatchObject({ stock: 10, variants: [{ stock: 3 }, { stock: 7 }] });
});

const code = (name: string, quantity: number): ProductCodeEntry => ({ code: name, quantity });

test("units under codes are added to those that sales have left there", () => {
  // Takes the codes that the cloud has now, those the device started from, and those in the patch.
  const receive = (now: ProductCodeEntry[], before: ProductCodeEntry[], after: ProductCodeEntry[]) => {
    const patch = { ...revision, stock: 15, stockLots, barcodes: after };
    return applyStockReceipt({ ...coffee, barcodes: now }, { ...coffee, barcodes: before }, patch).barcodes;
  };
  // A grows from 2 to 5, and these 3 units join the 1 that is left. B is new and comes with its
  // own unit.
  expect(receive([code("A", 1)], [code("A", 2)], [code("A", 5), code("B", 1)])).toEqual([code("A", 4), code("B", 1)]);
  // An empty list in the patch leaves the codes alone. A list that drops A, or has fewer units
  // under it, is refused.
  expect(receive([code("A", 1)], [code("A", 2)], [])).toEqual([code("A", 1)]);
  expect(() => receive([code("A", 1)], [code("A", 2)], [code("B", 1)])).toThrow("[ING-04]");
  expect(() => receive([code("A", 2)], [code("A", 2)], [code("A", 1)])).toThrow("[ING-05]");
});

// Each row breaks one rule and leaves the rest intact. For ING-07 the sizes change by +6 and -1,
// which still adds up to 5, so the sum alone wouldn't reveal it. For ING-08 they gain 2 each, one
// short of the lot.
test.each<{ error: string; baseline?: InventoryProduct; current?: ProductPatch; patch?: ProductPatch }>([
  { error: "ING-01", patch: { stockLots: [newLot] } },
  { error: "ING-02", current: { componentStockEnabled: true } },
  { error: "ING-03", current: { stockLots: [{ ...newLot, quantity: 9 }] } },
  { error: "ING-06", baseline: shirt, current: { variants: [{ name: "L" }] }, patch: { variants: sizes(11, 4) } },
  { error: "ING-07", baseline: shirt, patch: { variants: sizes(12, 3) } },
  { error: "ING-08", baseline: shirt, patch: { variants: sizes(8, 6) } },
  { error: "ING-09", patch: { stock: 14 } },
  { error: "ING-10", current: { barcode: "7701" }, patch: { barcode: "7702" } },
])("$error: units that don't fit the product are refused", ({ error, baseline = coffee, current, patch }) => {
  const receive = () => applyStockReceipt({ ...baseline, ...current }, baseline, { stock: 15, stockLots, ...patch });
  expect(receive).toThrow(`[${error}] El stock o sus precios cambiaron`);
});

test("units without a lot are added to today's stock", () => {
  expect(isPlainStockIncreasePatch(coffee, { stock: 12 })).toBe(true);
  // The patch raises the stock from 10 to 12, so 2 units join the 3 that are left.
  expect(rebasePlainStockIncrease({ ...coffee, stock: 3 }, coffee, { ...revision, stock: 12 })).toEqual({
    ...revision,
    stock: 5,
  });
  const current = { ...shirt, variants: sizes(1, 4), stock: 5 };
  const grown = rebasePlainStockIncrease(current, shirt, { ...revision, variants: sizes(8, 4), stock: 12 });
  expect(grown).toEqual({ ...revision, variants: sizes(3, 4), stock: 7 });
  // The sizes gain 2 and 1 units here, but the total only 2.
  expect(() => rebasePlainStockIncrease(current, shirt, { variants: sizes(8, 5), stock: 12 })).toThrow("cambiaron");
  expect(isPlainStockIncreasePatch(coffee, { stock: 12, barcodes: [code("A", 2)] })).toBe(false);
});
