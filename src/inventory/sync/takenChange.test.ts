/*
 * Follows one import through a stock count: the count of 10:00 is applied first, then the entry of
 * 09:00 arrives late, and then its reversal. Each step feeds the product it returns into the next,
 * so the marks left by counts and moves add up as they would in the cloud.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { correctCountedStock } from "../counts/countedStock";
import type { ImportMove } from "../counts/stockChanges";
import { takeChange } from "./takenChange";

const at = (time: string) => `2026-03-05T${time}:00.000Z`;

/**
 * The patch holds the total that the device would write, such as 10 + 8 = 18, and takeChange
 * decides how much of it remains. The time doubles as mutation id, so the moves of a row need
 * different times.
 */
function move(product: InventoryProduct, units: number, [importMove, happenedAt]: [ImportMove, string]) {
  const patch = { stock: (product.stock ?? 0) + units };
  return { ...product, ...takeChange(product, patch, { clientMutationId: happenedAt, happenedAt, importMove }) };
}

test.each([
  { goods: "weren't there", known: 10, revertedAt: "12:00", left: 10 },
  { goods: "were there, and are entered again", known: 2, revertedAt: "12:00", left: 2 },
  { goods: "had left before the count, too", known: 2, revertedAt: "09:30", left: 10 },
])("imported goods that reach the cloud after a count are taken back: they $goods", ({ known, revertedAt, left }) => {
  const tea: InventoryProduct = { id: "tea", name: "Té", stock: known, updatedAt: at("08:00") };
  // The correction brings each row to 10 units: with 2 known it is 8, with 10 known it is 0.
  const count = { componentId: "", correction: 10 - known, countedAt: at("10:00") };
  const counted = { ...tea, ...correctCountedStock(tea, count, at("10:00"))?.patch };
  const entered = move(counted, 8, ["entry", at("09:00")]);
  expect(entered).toMatchObject({ stock: 10 });
  // With 2 known, the count had found the 8 units, so taking them back at 12:00 leaves 2. With 10
  // known it hadn't, so 10 stay. A reversal at 09:30 lies before the count and changes nothing
  // either.
  const reverted = move(entered, -8, ["reversal", at(revertedAt)]);
  expect(reverted).toMatchObject({ stock: left });

  // Somebody who counted the shelf between the two closes the count only now.
  const open = { componentId: "", correction: 0, countedAt: at("11:00"), physicalStock: 10 };
  expect(correctCountedStock(reverted, open)?.patch.stock ?? reverted.stock).toBe(left);
});
