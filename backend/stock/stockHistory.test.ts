/*
 * Feeds changes of a product straight to the follower that notes stock edits, without going
 * through a write of the inventory. The results are then read back as stock movements, as the
 * product's edits and as a history row. The second part repeats this for a store that is already
 * deleted.
 */
import { expect, test } from "vitest";
import { Database } from "../database";
import { noteStoreDeleted } from "../deletion/deletedStores";
import { collectionTable } from "../firestore/documents";
import { encodeFields } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { listStockEdits, stockEditFollower } from "./stockHistory";

test("one change of a product is noted once, however often it is told, and that of a function not at all", async () => {
  const database = await Database.open();
  const describe = (updateTime: string, fields: object) => {
    return { createTime: "", updateTime, fields: encodeFields({ storeId: "s1", name: "Café", ...fields }) };
  };
  const change = {
    table: stockEditFollower.table,
    key: "coffee",
    ownerUid: "ana",
    before: describe("1", { stock: 5 }),
    after: describe("2", { stock: 3, stockAuditRevision: "r1" }),
  };
  // Unlike the edit, this one comes without a `writerUid` and without a revision of the stock
  // audit.
  const sale = { ...change, after: describe("3", { stock: 2 }) };
  for (const followed of [{ ...change, writerUid: "ana" }, { ...change, writerUid: "ana" }, sale]) {
    await stockEditFollower.follow((decide) => database.change(decide), followed);
  }
  await database.change((draft) => {
    expect(new PlainDocuments(draft, accountDataPath("ana")).find("stock_movements", {})).toHaveLength(1);
    expect(listStockEdits(draft, "ana", "coffee")).toHaveLength(1);
  });
  const [[, history] = []] = database.rows<{ until: string }>("stock-history");
  // If there were no row, the empty text would parse to NaN and the comparison would fail.
  expect(Date.parse(history?.until ?? "")).toBeGreaterThan(Date.now());

  // A trigger can arrive when the store is deleted already, and nobody would delete its data a second time.
  await database.change((draft) => noteStoreDeleted(draft, { ownerUid: "ana", storeId: "s1" }));
  // The new time and revision make this a different edit, so it can't be passed over as a
  // repetition. The one movement counted below is the earlier one.
  const late = { ...change, after: describe("4", { stock: 1, stockAuditRevision: "r2" }), writerUid: "ana" };
  await stockEditFollower.follow((decide) => database.change(decide), late);
  expect([...database.rows(collectionTable(`${accountDataPath("ana")}stock_movements`))]).toHaveLength(1);
});
