import { expect, test } from "vitest";
import { isStoreDeleted } from "./accessRules";
import { findTicket, issueTicket } from "./auth/tickets";
import { Database } from "./database";
import { renewOlderRows } from "./olderRows";
import { accountDataPath, PlainDocuments } from "./plainDocuments";

test("in a folder of an earlier version deleted stores stay deleted, and what had to end ends", async () => {
  const database = await Database.open();
  const [earlier, later] = [Date.now() - 1_000, Date.now() + 60_000];
  const tickets = await database.change((draft) => {
    for (const storeId of ["gone", "begun-anew"]) draft.set("deleted-stores", `ana/${storeId}`, { deletedAt: "2026" });
    new PlainDocuments(draft, accountDataPath("ana")).set("stores", "begun-anew", { name: "La Esquina" });
    const issue = (expiresAt?: number) =>
      issueTicket(draft, { uid: "ana", purpose: "renewal", ...(expiresAt && { expiresAt }) });
    return [issue(earlier), issue(later), issue()];
  });
  await renewOlderRows(database);
  const isDeleted = (storeId: string) => isStoreDeleted(database, { ownerUid: "ana", storeId });
  expect(["gone", "begun-anew"].map(isDeleted)).toEqual([true, false]);
  expect(tickets.map((ticket) => findTicket(database, "renewal", ticket) !== undefined)).toEqual([false, true, true]);
});
