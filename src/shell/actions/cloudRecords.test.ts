import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { noteUntoldChanges } from "../../local-first/sync/untoldChanges";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { onCloudRecordDeleted, onCloudRecordsReceived, onCloudStockReturned } from "./cloudRecords";

test("of an order that no list shows, the device keeps what hasn't changed", async () => {
  const order = { id: "o1", storeId: "s1", note: "Tocar dos veces", paidAmount: 0 };
  await putLocalDbRecord("orders", order);
  expect(useCollections.getState().orders).toEqual([]);
  expect(onCloudRecordsReceived("orders", [{ id: "o1", storeId: "s1", paidAmount: 5_000 }])).toBe("s1");
  await expect.poll(() => getLocalDbRecord("orders", "o1")).toMatchObject({ ...order, paidAmount: 5_000 });
});

test("whoever has gone to another store meanwhile takes a sold cart off its own store's list, and tells that store's devices", () => {
  useCollections.setState({ saved_carts: [{ id: "c1", storeId: "s1" }] });
  useSession.setState({ activeStoreId: "s2" });
  onCloudRecordDeleted("saved_carts", "c1");
  onCloudStockReturned("s1");
  expect(useCollections.getState().saved_carts).toEqual([]);
  expect(Object.keys(noteUntoldChanges("s1", []))).toEqual(["saved_carts", "inventory"]);
  expect(noteUntoldChanges("s2", [])).toEqual({});
});
