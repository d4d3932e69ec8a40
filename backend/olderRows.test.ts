/*
 * Checks that data in an earlier version's form works after renewOlderRows has converted it. Each
 * test opens a database, writes old rows straight into a draft, converts them and then asks the
 * modules that use the data now. Deletions and returns are finished only after the conversion,
 * since they work on its result. Two tests convert twice, because a second pass meets rows that
 * are already converted.
 */
import { expect, test } from "vitest";
import { findTicket, issueTicket } from "./auth/tickets";
import { Database } from "./database";
import { beginReturn, finishReturns } from "./deletion/accountReturns";
import { isStoreDeleted, noteStoreDeleted } from "./deletion/deletedStores";
import { finishDeletions } from "./deletion/deletions";
import { findDeviceAccess } from "./deviceAccess/deviceAccess";
import { renewOlderRows } from "./olderRows";
import { accountDataPath, PlainDocuments } from "./plainDocuments";

test("in a folder of an earlier version deleted stores stay deleted, devices stay in, and what had to end ends", async () => {
  const database = await Database.open();
  const [earlier, later] = [Date.now() - 1_000, Date.now() + 60_000];
  const tickets = await database.change((draft) => {
    for (const storeId of ["gone", "begun-anew"]) draft.set("deleted-stores", `ana/${storeId}`, { deletedAt: "2026" });
    const account = new PlainDocuments(draft, accountDataPath("ana"));
    // The conversion looks for this document: as the store exists again, "begun-anew" isn't noted
    // as deleted, while "gone", which has none, is.
    account.set("stores", "begun-anew", { name: "La Esquina" });
    account.set("profiles", "luis", { storeId: "s1", role: "seller" });
    // Only the part after the last slash is used, here "luis". Without the profile written above,
    // the access would be dropped along with its old row.
    const profilePath = `${accountDataPath("ana")}profiles/luis`;
    draft.set("device-access", "ana/till", { profilePath, storeId: "s1", requestId: "r" });
    // Without expiresAt the row lacks the field altogether, so the conversion finds no end and
    // sets none.
    const issue = (expiresAt?: number) =>
      issueTicket(draft, { uid: "ana", purpose: "renewal", ...(expiresAt && { expiresAt }) });
    return [issue(earlier), issue(later), issue()];
  });
  await renewOlderRows(database);
  const isDeleted = (storeId: string) => isStoreDeleted(database, { ownerUid: "ana", storeId });
  expect(["gone", "begun-anew"].map(isDeleted)).toEqual([true, false]);
  const access = { profileId: "luis", storeId: "s1", requestId: "r", folders: [] };
  expect(findDeviceAccess(database, "ana", "till")).toEqual(access);
  // The first ticket ended a second ago and can't be found any more. The second has a minute left,
  // and the third has no end.
  expect(tickets.map((ticket) => findTicket(database, "renewal", ticket) !== undefined)).toEqual([false, true, true]);
});

test("an account that an earlier version deleted can come back too, with its photos", async () => {
  const database = await Database.open();
  const place = { ownerUid: "ana", storeId: "s1" };
  const deletedAt = new Date().toISOString();
  const photo = "inventoryMedia/s1/rice.png";
  await database.change((draft) => {
    noteStoreDeleted(draft, place);
    // The old row has no counts. The conversion has to add them from the tables below: one sale
    // and one file.
    draft.set("account-trash", "older", { ownerUid: "ana", storeIds: ["s1"], deletedAt });
    const sale = { fields: {}, createTime: deletedAt, updateTime: deletedAt };
    draft.set(`account-trash/older/documents/${accountDataPath("ana")}sales`, "v1", sale);
    draft.set("account-trash/older/files/photos", photo, { ownerUid: "ana" });
    draft.setBytes(`files/photos/${photo}`, Buffer.from("rice"));
  });
  // The second pass must leave the counts at one each.
  for (const _start of [1, 2]) await renewOlderRows(database);
  expect(database.get("account-trash", "older")).toMatchObject({ deletedAt, counts: { sales: 1, files: 1 } });

  await database.change((draft) => beginReturn(draft, "older"));
  await finishReturns((decide) => database.change(decide), "ana", "photos");
  expect(isStoreDeleted(database, place)).toBe(false);
  expect(String(await database.readBytes(`files/photos/${photo}`))).toBe("rice");
});

test("what an earlier version was deleting is deleted, and what came since stays", async () => {
  const database = await Database.open();
  const times = { createTime: "2026-03-05T10:00:00.000000000Z", updateTime: "2026-03-05T10:00:00.000000000Z" };
  await database.change((draft) => {
    // This sale gets the present time, which is later than the deletion's start, so it must
    // survive.
    new PlainDocuments(draft, accountDataPath("ana")).set("sales", "new", { total: 5 });
    draft.set(`documents/${accountDataPath("ana")}sales`, "old", { fields: {}, ...times });
    const deletion = { ownerUid: "ana", storeId: "", catalogIds: [], trashId: "" };
    // The deletion starts at the very time of the old sale. The conversion turns startedAt into
    // the document's createTime, and a record with an equal time still has to go.
    draft.set("unfinished-deletions", "ana/", { ...deletion, startedAt: times.createTime });
  });
  await renewOlderRows(database);
  await finishDeletions((decide) => database.change(decide), "ana", "photos");
  expect([...database.rows(`documents/${accountDataPath("ana")}sales`)].map(([id]) => id)).toEqual(["new"]);
  expect([...database.tableNames()].filter((table) => table.includes("unfinished"))).toEqual([]);
});

test("stock that an earlier version knows to be edited is told by every device's report of movements, once", async () => {
  const database = await Database.open();
  const readMovements = () =>
    database.change((draft) => new PlainDocuments(draft, accountDataPath("ana")).find("stock_movements", {}));
  // The stock and the lot each change by 8 - 10 = -2 and end up in one movement. The price adds
  // nothing to it.
  const changes = [
    { scope: "product", field: "stock", before: 10, after: 8 },
    { scope: "product", field: "price", before: 1, after: 2 },
    { scope: "lot:a", field: "quantity", before: 10, after: 8 },
  ];
  const edit = { id: "edit", productId: "rice", createdAt: "2026-03-05T10:00:00.000Z", actor: "Rosa", changes };
  await database.change((draft) => {
    new PlainDocuments(draft, accountDataPath("ana")).set("inventory", "rice", { storeId: "s1", name: "Arroz" });
    draft.set("stock-history", "ana/rice", { entries: [edit] });
  });
  for (const _start of [1, 2]) await renewOlderRows(database);
  const lots = [{ id: "a", units: -2, createdAt: edit.createdAt }];
  // The length of the array is compared too, so a second movement from the second pass would fail
  // here.
  expect(await readMovements()).toMatchObject([
    ["edit-0", { storeId: "s1", productId: "rice", difference: -2, profileName: "Rosa", lots }],
  ]);
});
