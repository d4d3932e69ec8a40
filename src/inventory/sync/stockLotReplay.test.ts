/*
 * Checks that patches which delete or correct a stock lot are recognised, and that they are
 * repeated properly on a product that has changed since. The patches come from the same lot
 * functions that the replay uses, applied to one product with two lots. Each test then replays
 * them on a copy whose stock or lots differ from that product.
 */
import { expect, test } from "vitest";
import type { InventoryProduct, ProductPatch, StockLot } from "../../goods/model/productRecord";
import { listReceivedStockLots, type ReceivedStockLot } from "../../goods/stock/stockLotBreakdown";
import { deleteStockLot, editStockLot } from "../../goods/stock/stockLotEdits";
import {
  isStockLotDeletionPatch,
  isStockLotEditPatch,
  rebaseStockLotDeletion,
  rebaseStockLotEdit,
} from "./stockLotReplay";

/**
 * Every patch carries these two fields. They are also all that remains of a patch when nothing is
 * left to do.
 */
const revision = { stockAuditRevision: "r1", updatedAt: "2026-05-04T15:00:00.000Z" };
/**
 * The two lots hold 5 and 6 units, which make up the product's stock of 11. The product has the
 * cost and price of this one.
 */
const older: StockLot = { id: "a", quantity: 5, remaining: 5, cost: 60, price: 120, createdAt: "2026-01-01T00:00:00Z" };
const newer: StockLot = { id: "b", quantity: 6, remaining: 6, cost: 70, price: 140, createdAt: "2026-02-01T00:00:00Z" };
const coffee: InventoryProduct = {
  id: "coffee",
  name: "Café",
  stock: 11,
  cost: 60,
  price: 120,
  stockLots: [older, newer],
};

function changeLot(
  product: InventoryProduct,
  id: string,
  change: (lot: ReceivedStockLot) => ProductPatch,
): ProductPatch {
  // The lot is taken as `listReceivedStockLots` gives it, since its remaining units follow from
  // the product's stock. An unknown id yields a patch with the revision alone.
  const [lot] = listReceivedStockLots(product).filter((candidate) => candidate.id === id);
  return { ...(lot && change(lot)), ...revision };
}

const deletion = changeLot(coffee, "b", (lot) => deleteStockLot(coffee, lot));
/**
 * Raises the lot from 6 units to 8, so the stock goes from 11 to 13.
 */
const correction = changeLot(coffee, "b", (lot) => editStockLot(coffee, lot, { quantity: 8, cost: 70, price: 150 }));

test("a patch tells whether it deletes a lot, corrects one, or does something else", () => {
  // The third patch has the lots of a correction, but a stock of 1 where that correction gives 13.
  // The fourth is written by hand and counts as a deletion because its stock and lots fit one.
  const patches = [deletion, correction, { ...correction, stock: 1 }, { stock: 5, stockLots: [older] }, { price: 7 }];
  expect(patches.map((patch) => isStockLotDeletionPatch(coffee, patch))).toEqual([true, false, false, true, false]);
  expect(patches.map((patch) => isStockLotEditPatch(coffee, patch))).toEqual([false, true, false, false, false]);
});

test("a lot is deleted or corrected on a product that other tills have sold from", () => {
  // Three units were sold elsewhere, all from the older lot. Deleting the newer one leaves 8 - 6 =
  // 2, and correcting it from 6 to 8 gives 8 + 2 = 10.
  const current = { ...coffee, stock: 8 };
  expect(rebaseStockLotDeletion(current, coffee, deletion)).toMatchObject({ ...revision, stock: 2 });
  const corrected = rebaseStockLotEdit(current, coffee, correction);
  expect(corrected).toMatchObject({
    ...revision,
    stock: 10,
    stockLots: [{ remaining: 2 }, { remaining: 8, price: 150 }],
  });
});

test("what the cloud has done already isn't done again", () => {
  expect(rebaseStockLotDeletion({ ...coffee, ...deletion }, coffee, deletion)).toEqual(revision);
  expect(rebaseStockLotEdit({ ...coffee, ...correction }, coffee, correction)).toEqual(revision);
});

test("of two corrections of a lot the second is refused", () => {
  // The cloud's lot now has 7 units, which is neither the 6 that the device started from nor the 8
  // that it wants.
  const other = changeLot(coffee, "b", (lot) => editStockLot(coffee, lot, { quantity: 7, cost: 70, price: 140 }));
  expect(() => rebaseStockLotEdit({ ...coffee, ...other }, coffee, correction)).toThrow("cambiaron mientras editabas");
  expect(() => rebaseStockLotDeletion({ ...coffee, ...other }, coffee, deletion)).toThrow("cambiaron");
});

test("a lot that the device has sold from isn't deleted before the cloud knows of the sale", () => {
  // Of the 7 units sold, 5 came from the older lot and 2 from the newer, which has 4 left. The
  // cloud still counts 6 there, so the deletion has to wait.
  const sold = { ...coffee, stock: 4 };
  const patch = changeLot(sold, "b", (lot) => deleteStockLot(sold, lot));
  expect(() => rebaseStockLotDeletion(coffee, sold, patch)).toThrow("inventory-previous-sale-pending");
  expect(rebaseStockLotDeletion(sold, sold, patch)).toMatchObject({ stock: 0 });
});
