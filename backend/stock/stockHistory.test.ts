import { expect, test } from "vitest";
import { Database } from "../database";
import { encodeFields } from "../firestore/values";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { listStockEdits, noteStockEdit } from "./stockHistory";

test("one change of a product is noted once, however often it is told, and that of a function not at all", async () => {
  const database = await Database.open();
  const describe = (updateTime: string, fields: object) => {
    return { createTime: "", updateTime, fields: encodeFields({ storeId: "s1", name: "Café", ...fields }) };
  };
  const change = {
    path: `${accountDataPath("ana")}inventory/coffee`,
    before: describe("1", { stock: 5 }),
    after: describe("2", { stock: 3, stockAuditRevision: "r1" }),
  };
  const owner = { uid: "ana", provider: "google.com" } as const;
  for (const caller of [owner, owner, undefined]) {
    await database.change((draft) => noteStockEdit(draft, caller, change));
  }
  await database.change((draft) => {
    expect(new PlainDocuments(draft, accountDataPath("ana")).find("stock_movements", {})).toHaveLength(1);
    expect(listStockEdits(draft, "ana", "coffee")).toHaveLength(1);
  });
});
