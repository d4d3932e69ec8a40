/*
 * Checks the differences that a stock plan sends to the cloud. The first two tests run lines
 * through buildInventoryPlan and pass its result on to buildInventoryDeltas. The last one skips
 * the planner and gives hand-written entries to buildCheckedInventoryDeltas, which refuses the
 * whole plan for one bad entry.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import { buildCheckedInventoryDeltas, buildInventoryDeltas, type InventoryDelta } from "./inventoryDeltas";
import { buildInventoryPlan } from "./inventoryPlan";
import type { StockLine } from "./lineMatching";

const activeInventory: InventoryProduct[] = [
  { id: "cheese", name: "Queso", stock: 7.3 },
  { id: "cable", name: "Cable", stock: 5, barcodes: [{ code: "A", quantity: 2 }] },
  {
    id: "shirt",
    name: "Camisa",
    // Older versions didn't keep the total.
    stock: 0,
    variants: [
      { id: "s", name: "S", stock: 4, barcodes: [{ code: "S-1", quantity: 4 }] },
      { name: "M", stock: 2 },
    ],
  },
  { id: "juice", name: "Jugo", componentStockEnabled: true, componentGroupId: "fruit", componentRequirements: [] },
  // As older versions named the stock of a component.
  { id: "fruit", name: "Frutas", componentGroup: true, stock: 10, componentItems: [{ id: "mango", quantity: 10 }] },
];
const recipe = [{ groupId: "fruit", componentId: "mango", quantity: 0.5 }];

// Four cables take the 3 units without a code, then 1 of A's 2. The shirt's total rises although
// units leave: it was stored as 0, and after the sale it is the sum of its sizes, 1 + 2 = 3.
test.each<{ what: string; line: StockLine; delta: Partial<InventoryDelta> }>([
  {
    what: "a weight",
    line: { id: "cheese", weightPricingEnabled: true, stockQuantity: 0.1 },
    delta: { stockDelta: -0.1 },
  },
  {
    what: "units without a code, then those with one",
    line: { id: "cable", quantity: 4 },
    delta: { stockDelta: -4, barcodeDeltas: [{ code: "A", delta: -1 }] },
  },
  {
    what: "a variant's units with their code",
    line: { id: "shirt", variantId: "s", quantity: 3 },
    delta: {
      stockDelta: 3,
      variantDeltas: [{ variantId: "s", delta: -3 }],
      variantBarcodeDeltas: [{ variantId: "s", code: "S-1", delta: -3 }],
    },
  },
  {
    what: "components",
    line: { id: "juice", quantity: 3, componentRequirements: recipe },
    delta: {
      productId: "fruit",
      stockDelta: -1.5,
      componentItemDeltas: [{ componentId: "mango", delta: -1.5 }],
    },
  },
])("the cloud learns that a sale took $what", ({ line, delta }) => {
  const none = { variantDeltas: [], barcodeDeltas: [], variantBarcodeDeltas: [], componentItemDeltas: [] };
  const plan = buildInventoryPlan({ itemsToSell: [line], activeInventory });
  // The case's delta is spread last, so it replaces the empty lists and, for the juice, the line's
  // id with that of its component group.
  expect(buildInventoryDeltas(plan)).toEqual([{ productId: line.id, ...none, stockLotDeltas: [], ...delta }]);
});

test("an edit that sells what it returns moves no stock", () => {
  const lines = [{ id: "shirt", variantId: "s", quantity: 3 }];
  const plan = buildInventoryPlan({ itemsToRestore: lines, itemsToSell: lines, activeInventory });
  // The shirt was touched, so it keeps its entry in the plan. No size changed, so even a corrected
  // total counts as 0 and the entry is dropped from the deltas.
  expect(plan).toHaveLength(1);
  expect(buildInventoryDeltas(plan)).toEqual([]);
});

test("a plan from the device's storage is sent whole or not at all", () => {
  const sale = { productId: "p1", before: { stock: 3 }, after: { stock: 1 } };
  expect(buildCheckedInventoryDeltas([sale])).toMatchObject({
    ok: true,
    inventoryDeltas: [{ productId: "p1", stockDelta: -2 }],
  });
  // The good sale comes first in each plan, so an empty list of deltas shows that a bad entry
  // holds it back too.
  const listReasons = (...plan: unknown[]) => {
    const { ok, issues, inventoryDeltas } = buildCheckedInventoryDeltas([sale, ...plan]);
    expect({ ok, inventoryDeltas }).toEqual({ ok: false, inventoryDeltas: [] });
    return issues.map(({ productId, reason }) => `${productId}: ${reason}`);
  };
  // Ids are trimmed before they are compared, so " p1 " repeats the first entry. The p2 entry has
  // no before and a list as after: both are reported.
  expect(
    listReasons(null, { ...sale, productId: "a/b" }, { ...sale, productId: " p1 " }, { productId: "p2", after: [1] }),
  ).toEqual([
    ": missing-product-id",
    "a/b: invalid-product-id",
    "p1: duplicate-product-id",
    "p2: invalid-before-patch",
    "p2: invalid-after-patch",
  ]);
  // Both patches are writable, but a difference of 0.0000005 is below SMALLEST_DELTA and counts as
  // none.
  expect(listReasons({ productId: "p2", before: { stock: 1 }, after: { stock: 1.0000005 } })).toEqual([
    "p2: empty-inventory-delta",
  ]);
});
