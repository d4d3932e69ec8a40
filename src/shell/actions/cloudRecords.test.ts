import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { getLocalDbRecord, putLocalDbRecord } from "../../local-first/localDatabase";
import { useCollections } from "../state/collections";
import { onCloudRecordsReceived } from "./cloudRecords";

test("of an order that no list shows, the device keeps what hasn't changed", async () => {
  const order = { id: "o1", storeId: "s1", note: "Tocar dos veces", paidAmount: 0 };
  await putLocalDbRecord("orders", order);
  expect(useCollections.getState().orders).toEqual([]);
  expect(onCloudRecordsReceived("orders", [{ id: "o1", storeId: "s1", paidAmount: 5_000 }])).toBe("s1");
  await expect.poll(() => getLocalDbRecord("orders", "o1")).toMatchObject({ ...order, paidAmount: 5_000 });
});
