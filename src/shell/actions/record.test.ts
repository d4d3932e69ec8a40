import "fake-indexeddb/auto";
import { beforeEach, expect, test } from "vitest";
import { listCachedStoreScopedRecords } from "../../local-first/recordCache";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { addRecordToStateIfMissing, cacheRecord, deleteCachedRecord, removeRecordFromState } from "./record";

beforeEach(() => useSession.setState({ activeStoreId: "s1" }));

test("a record goes from its own store only, and comes back once", () => {
  const elsewhere = { id: "p1", storeId: "s2" };
  useCollections.setState({ orders: [{ id: "p1", storeId: "s1" }, elsewhere] });
  removeRecordFromState("orders", "p1");
  expect(useCollections.getState().orders).toEqual([elsewhere]);
  for (let time = 0; time < 2; time++) addRecordToStateIfMissing("orders", "p1", {});
  expect(useCollections.getState().orders).toEqual([elsewhere, { id: "p1", storeId: "s1" }]);
});

test("the device's copy goes and comes back too, where there is one", async () => {
  const listCarts = () => listCachedStoreScopedRecords("carts", "s1");
  await cacheRecord("saved_carts", "c1", {});
  expect(await listCarts()).toMatchObject([{ id: "c1", storeId: "s1" }]);
  await deleteCachedRecord("saved_carts", "c1");
  expect(await listCarts()).toEqual([]);
  await expect(deleteCachedRecord("profiles", "ana")).resolves.toBeUndefined();
});
