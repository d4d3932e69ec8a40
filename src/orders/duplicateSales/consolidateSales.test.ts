import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { saveCollectionSyncState } from "../../local-first/collectionSyncState";
import { getLocalDbRecord, putLocalDbRecords } from "../../local-first/localDatabase";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { setAccountDataOwner } = await import("../../core/backend/accountDataOwner");
const { createSaleConsolidation } = await import("./consolidateSales");

const own = { storeId: "s1", orderNumber: "Q-7" };
const original = { ...own, id: "v1", updatedAt: "2026-03-05T10:00:00Z" };
const copy = { ...own, id: "sale-v1", orderId: "o1", updatedAt: "2026-03-05T11:00:00Z" };
const order = { ...own, id: "o1", saleId: "v1", total: 20_000 };
const unsent = { ...own, orderNumber: "Q-8", localFirst: { pendingSync: true, status: "pending" } };
const sales = [original, copy, { ...unsent, id: "v2" }, { ...unsent, id: "sale-v2" }];

test("of a sale that is there twice the copy goes that is older in the cloud, and what waits to be sent stays", async () => {
  await cloud((store) => {
    for (const sale of sales) store.set("sales", sale.id, sale);
    // Changed on another device since this one read it.
    store.update("sales", "v1", { updatedAt: "2026-03-06T10:00:00Z" });
    store.set("orders", "o1", { ...order, saleId: "sale-v1" });
  });
  await putLocalDbRecords("sales", sales);
  await putLocalDbRecords("orders", [order]);
  setAccountDataOwner(session.ownerUid);
  const shell = {
    onRecordsDeleted: vi.fn(),
    onCloudRecordsReceived: vi.fn(),
    announceChange: vi.fn(),
    showNotification: vi.fn(),
  };
  const consolidate = createSaleConsolidation(shell);

  // Whoever doesn't know all of them can't tell which are there twice.
  await consolidate("s1");
  expect(shell.showNotification).not.toHaveBeenCalled();
  for (const name of ["sales", "orders"]) await saveCollectionSyncState("s1", name, { baselineComplete: true });
  await consolidate("s1");

  expect(shell.showNotification).toHaveBeenCalledWith("1 registro duplicado de pedidos fueron consolidados.");
  expect(shell.announceChange).toHaveBeenCalledWith("s1");
  const stored = await cloud((store) => store.list("sales"));
  expect(stored.map(([id]) => id).sort()).toEqual(["sale-v2", "v1", "v2"]);
  expect(await cloud((store) => store.get("orders", "o1"))).toMatchObject({ saleId: "v1" });
  expect(await getLocalDbRecord("sales", "sale-v1")).toBeNull();
  expect(shell.onRecordsDeleted).toHaveBeenCalledWith("s1", [{ collectionName: "sales", id: "sale-v1" }]);
  // Whole: a page that doesn't show the order yet would show only its link.
  expect(shell.onCloudRecordsReceived.mock.calls).toEqual([["orders", [order]]]);
});
