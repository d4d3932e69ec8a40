/*
 * Checks how sales are matched to products and turned into places. The sliced work is run to its
 * end at once. With no sales that count, the order depends on age alone, so the tests either lift
 * a product above its place by age or expect that order unchanged.
 */
import { expect, test } from "vitest";
import { workAtOnce } from "../core/runtime/slices";
import type { InventoryProduct } from "../goods/model/productRecord";
import { rankProductsBySales } from "./salesRanking";

const products: InventoryProduct[] = [
  { id: "", name: "Sin guardar" },
  { id: "undated", name: "Pan" },
  { id: "new", name: "Pan", createdAt: "2026-02-01T00:00:00Z" },
  { id: "old", name: "Café", createdAt: "2026-01-01T00:00:00Z", barcodes: [{ code: "770A", quantity: 1 }] },
];

/**
 * Each argument is one sale. The result lists texts such as "1 old" in the order of the places.
 */
const rank = (...sales: Record<string, unknown>[]) =>
  [...workAtOnce(rankProductsBySales(products, sales))].map(([id, place]) => `${place} ${id}`);

test("without sales the oldest product comes first, and what has no id takes a place without a name", () => {
  // Both products without a date come last, and the empty id sorts before "undated". It takes
  // place 3 and is then left out.
  expect(rank()).toEqual(["1 old", "2 new", "4 undated"]);
});

test.each([
  { sold: "by a document's path", sale: { items: [{ productRef: "stores/s1/inventory/UNDATED", quantity: 1 }] } },
  { sold: "in an older record", sale: { items: [], order: { items: [{ id: "undated", quantity: 1 }] } } },
  {
    sold: "by weight",
    sale: { items: [{ productId: "undated", weightPricingEnabled: true, weightQuantity: 0.5, quantity: 0 }] },
  },
])("a sale $sold counts", ({ sale }) => {
  // "undated" is last without sales, so it comes first only if the sale was counted.
  expect(rank(sale)[0]).toBe("1 undated");
});

test("codes and names lead to a product that alone has them", () => {
  const sold = [{ barcode: "770a", quantity: 2 }];
  // "old" leads by age anyway. The one unit of "new" would overtake it if the two units sold by
  // code weren't counted.
  expect(rank({ items: [{ productId: "new", quantity: 1 }] }, { items: sold })[0]).toBe("1 old");
  expect(rank({ items: [{ name: "CAFÉ", quantity: 2 }] }, { items: [{ productId: "new", quantity: 1 }] })[0]).toBe(
    "1 old",
  );
  // Two products are called "Pan", so the nine units go to neither.
  expect(rank({ items: [{ name: "Pan", quantity: 9 }] })).toEqual(rank());
});

test("what was cancelled or written by hand doesn't count", () => {
  const items = [{ productId: "undated", quantity: 5 }];
  const manual = [{ productId: "undated", quantity: 5, manual: true }];
  expect(rank({ status: "Anulado", items }, { paymentStatus: "re_funded", items }, { items: manual })).toEqual(rank());
});
