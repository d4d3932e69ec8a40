import { beforeEach, expect, test } from "vitest";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { addRecordToStateIfMissing, removeRecordFromState } from "./record";

beforeEach(() => useSession.setState({ activeStoreId: "s1" }));

test("a record goes from its own store only, and comes back once", () => {
  const elsewhere = { id: "p1", storeId: "s2" };
  useCollections.setState({ orders: [{ id: "p1", storeId: "s1" }, elsewhere] });
  removeRecordFromState("orders", "p1");
  expect(useCollections.getState().orders).toEqual([elsewhere]);
  for (let time = 0; time < 2; time++) addRecordToStateIfMissing("orders", "p1", {});
  expect(useCollections.getState().orders).toEqual([elsewhere, { id: "p1", storeId: "s1" }]);
});
