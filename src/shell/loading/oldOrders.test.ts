/*
 * Checks which of a restaurant's orders are kept in memory and which stay on the device only. The
 * orders are stored on the device, shown from there, and sent again as if by the cloud. The count
 * of held rows must cover both kinds all along, also after a removal. The account is reset after
 * the test, as the collections are global.
 */
import "fake-indexeddb/auto";
import { afterEach, expect, test } from "vitest";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { cacheStoreScopedRecords } from "../../local-first/recordCache";
import { dropRows, showDeviceRows, useCollections } from "../state/collections";
import { resetAccount } from "../state/resetAccount";
import { countHeldRows } from "./deviceCopies";
import { showDeviceList } from "./deviceLists";
import { readMovementRecords } from "./readMovementRecords";

afterEach(resetAccount);

const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
const closed = {
  storeId: "fogon",
  restaurantMode: true,
  restaurantStatus: "closed",
  status: "delivered",
  saleId: "v1",
};
const list = { name: "orders", storeId: "fogon" } as const;
const listShown = () => useCollections.getState().orders.map(({ id }) => id);

test("of a restaurant's closed orders the last month's are in memory; the device has the others, counts them, and reports what they took", async () => {
  // Two of the seven are left out of memory: "old" and "canceled". Each of the others differs in
  // one point that keeps it: still on the board, no sale, unsent, closed only 20 days ago, or not
  // a restaurant's order, however old.
  const orders = [
    { ...closed, id: "old", updatedAt: daysAgo(40) },
    { ...closed, id: "canceled", saleId: "", restaurantStatus: "canceled", status: "canceled", updatedAt: daysAgo(40) },
    { ...closed, id: "recent", updatedAt: daysAgo(20) },
    { ...closed, id: "on the board", restaurantStatus: "served", status: "pending", updatedAt: daysAgo(40) },
    { ...closed, id: "without money", saleId: "", updatedAt: daysAgo(40) },
    { ...closed, id: "unsent", updatedAt: daysAgo(40), pendingSync: true },
    { id: "of a shop", storeId: "fogon", status: "delivered", saleId: "v2", updatedAt: daysAgo(400) },
  ];
  const shown = ["of a shop", "on the board", "recent", "unsent", "without money"];
  await cacheStoreScopedRecords("orders", "fogon", orders);
  await showDeviceList("orders", "fogon");
  expect(listShown().sort()).toEqual(shown);
  // Five in memory and two on the device only make seven.
  expect(countHeldRows(list)).toBe(orders.length);

  // The cloud sends them all again, and one that was given back today.
  showDeviceRows("orders", [...orders, { ...closed, id: "canceled", updatedAt: daysAgo(0) }]);
  // The canceled order now has today's date and moves into memory. With six shown and one left out
  // the count is still seven, though its id came twice.
  expect(listShown().sort()).toEqual(["canceled", ...shown]);
  expect(countHeldRows(list)).toBe(orders.length);

  for (const name of ["supplier_purchases", "orders", "sales"]) {
    await saveCollectionSyncState("fogon", name, { baselineComplete: true });
  }
  const { orders: reported } = await readMovementRecords({ id: "fogon" });
  // The report has all seven, so it also includes "old", which isn't in memory.
  expect(reported).toHaveLength(orders.length);
  // This order is only on the device, and dropping it must still lower the count to six.
  dropRows("orders", "fogon", ["old"]);
  expect(countHeldRows(list)).toBe(orders.length - 1);
});
