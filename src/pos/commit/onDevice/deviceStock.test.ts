/*
 * Runs the stock functions against an in-memory IndexedDB, where the page's copy of a product and
 * the device's record can differ. One test sells from an outdated page, the other returns the
 * supplies of a dish.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { StockLine } from "../../../goods/stock/lineMatching";
import { getLocalDbRecord } from "../../../local-first/localDatabase";
import { writeLocalDb } from "../../../local-first/localTransaction";
import { cacheStoreScopedRecord } from "../../../local-first/recordCache";
import { askDeviceStock, returnDeviceStock, takeDeviceStock } from "./deviceStock";

test("what another window changed stays, also where the page would have taken units that are gone", async () => {
  const shown: InventoryProduct = { id: "cake", name: "Torta", price: 80_000, madeToOrder: true, stock: 1 };
  // The device's record differs from the page's in price and stock, so takeDeviceStock has to drop
  // its early write and start again from this one.
  await cacheStoreScopedRecord("inventory", "store", { ...shown, price: 90_000, stock: 0 });
  const lines: StockLine[] = [{ productId: "cake", quantity: 1, madeToOrder: true }];
  const { inventoryPlan } = await writeLocalDb(["inventory"], (transaction) =>
    takeDeviceStock(transaction, "store", lines, askDeviceStock(transaction, lines, [shown])),
  );
  // No units are left to take, and the made-to-order line raises no shortage.
  expect(inventoryPlan).toEqual([]);
  expect(await getLocalDbRecord("inventory", "cake")).toMatchObject({ price: 90_000, stock: 0 });
});

test("a voided dish gives its supplies back, also when nobody sells it any more", async () => {
  // The device holds no record of this group, so the copy passed in is used.
  const kitchen = { id: "kitchen", name: "Cocina", componentGroup: true, componentItems: [{ id: "orange", stock: 4 }] };
  const componentRequirements = [{ componentGroupId: "kitchen", componentId: "orange", quantity: 3 }];
  const juice: StockLine = { productId: "juice", quantity: 2, componentStockEnabled: true, componentRequirements };
  const { leftRecords } = await writeLocalDb(["inventory"], (transaction) =>
    returnDeviceStock(transaction, "store", [juice], [kitchen]),
  );
  // Two juices at 3 oranges each give back 6, and 4 + 6 = 10.
  expect(leftRecords).toMatchObject([{ id: "kitchen", componentItems: [{ id: "orange", stock: 10 }] }]);
});
