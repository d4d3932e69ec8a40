/*
 * Checks the pure functions that join, filter, search and find account rows, with small records
 * and no backend. The dates of the stores decide the join, and the search and lookup work on rows
 * that were first expanded to one per store.
 */
import { expect, test } from "vitest";
import { findAccountRow, isRealClientAccount, joinAccounts, listAccountRows, searchClients } from "./accountRows";

const store = (storeId: string, updatedAt: string, catalogVerificationStatus: string) => ({
  storeId,
  name: `Tienda ${storeId}`,
  updatedAt,
  catalogVerificationStatus,
});

test("an account keeps its place, and of each of its stores the newer row counts", () => {
  // For store "a" this side is the older one, and for "b" the newer one, so neither side can win
  // as a whole.
  const live = [
    { uid: "eva", email: "eva@quorvi.test" },
    {
      uid: "ana",
      storeId: "a",
      // This is the time when the account was seen, which tells nothing about the age of its store's data.
      updatedAt: "2026-09-09",
      storesSummary: [store("a", "2026-01-01", "not_submitted"), store("b", "2026-03-01", "approved")],
    },
  ];
  const refreshed = [
    { uid: "luis", storeId: "l" },
    {
      uid: "ana",
      storesSummary: [store("a", "2026-02-01", "pending_review"), store("b", "2026-02-01", "pending_review")],
    },
  ];
  const accounts = joinAccounts(live, refreshed);
  // Followed accounts come first in their own order, and "luis", whom only the refresh found, goes
  // to the end. Replacing the value of "ana" in the map doesn't move her.
  expect(accounts.map(({ uid }) => uid)).toEqual(["eva", "ana", "luis"]);
  // Store "a" comes from the refresh, as February is later than January, and "b" from the followed
  // account, as March is later than February. The storeId survives because the refreshed record
  // has none that could replace it.
  expect(accounts[1]).toMatchObject({
    storeId: "a",
    storesCount: 2,
    storesSummary: [{ catalogVerificationStatus: "pending_review" }, { catalogVerificationStatus: "approved" }],
  });
});

// A uid and an address are both required. The values "Anonymous" and "Account_Deleted" are
// capitalised to show that case doesn't matter.
test.each([
  { record: { uid: "ana", email: "ana@quorvi.test" }, isClient: true },
  { record: { uid: "ana", storeId: "s1" }, isClient: false },
  { record: { email: "ana@quorvi.test" }, isClient: false },
  { record: { uid: "ana", email: "ana@quorvi.test", provider: "Anonymous" }, isClient: false },
  { record: { uid: "ana", email: "ana@quorvi.test", isAnonymous: true }, isClient: false },
  {
    record: { uid: "ana", email: "ana@quorvi.test", catalogVerificationStatus: "Account_Deleted" },
    isClient: false,
  },
])("$record is listed: $isClient", ({ record, isClient }) => {
  expect(isRealClientAccount(record)).toBe(isClient);
});

test("each word is found in any of a row's texts, and a row by its key or its account", () => {
  const ana = { uid: "ana", email: "ana@quorvi.test", storesSummary: [{ storeId: "norte-1" }, { storeId: "sur-2" }] };
  const gone = { ...ana, uid: "luis", catalogVerificationStatus: "account_deleted" };
  // Gives three rows: one for "eva", who has no store, two for the stores of "ana", and none for
  // the deleted "luis".
  const rows = listAccountRows([{ uid: "eva", email: "eva@quorvi.test" }, gone, ana]);
  // Words may match in different fields: "ana" is in the uid and address, "sur" in the store id.
  // The row of "norte-1" fails on the second word.
  expect(searchClients(rows, "ANA sur").map(({ storeId }) => storeId)).toEqual(["sur-2"]);
  expect(searchClients(rows, "")).toHaveLength(3);
  expect(findAccountRow(rows, "ana:sur-2")?.storeId).toBe("sur-2");
  // No row has the bare uid as its key, so the first row of that account is taken. An empty key
  // finds nothing.
  expect(findAccountRow(rows, "ana")?.storeId).toBe("norte-1");
  expect(findAccountRow(rows, "")).toBeUndefined();
});
