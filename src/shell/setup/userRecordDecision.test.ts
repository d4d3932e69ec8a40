/*
 * Checks how an account is judged from its record, its stores and a failed read, and how a missing
 * or unfinished owner record is rebuilt. Both functions are called with plain values, so no cloud
 * is needed.
 */
import { expect, test } from "vitest";
import { buildRepairedUserRecord, decideUserRecord } from "./userRecordDecision";

const user = { id: "ana", uid: "ana", role: "master", storeId: "s1", name: "Ana" };
const store = { id: "s1" };

// The first row has a failed read and is still complete, because a finished role is tested before
// the failure.
test.each([
  { account: "a finished record", user, stores: [], hasFailed: true, decision: "complete" },
  { account: "a store and no record", user: null, stores: [store], hasFailed: false, decision: "repair" },
  {
    account: "an unfinished record",
    user: { ...user, role: "pending" },
    stores: [store],
    hasFailed: false,
    decision: "repair",
  },
  { account: "nothing at all", user: null, stores: [], hasFailed: false, decision: "set-up" },
  { account: "nothing, after a read that timed out", user: null, stores: [], hasFailed: true, decision: "unknown" },
  {
    account: "a store, and a record that couldn't be read",
    user: null,
    stores: [store],
    hasFailed: true,
    decision: "unknown",
  },
])("with $account the answer is $decision", ({ decision, ...account }) => {
  // The row's title travels along in account and is ignored by the function.
  expect(decideUserRecord(account)).toBe(decision);
});

test("a repaired record makes its person the owner of the first store, and keeps the rest", () => {
  const authUser = { uid: "ana", email: null, displayName: null, isAnonymous: false };
  // Role and storeId are replaced, createdAt stays, and the name falls back to "Ana" as
  // displayName is null.
  const previous = { ...user, role: "pending", storeId: "", createdAt: "2024" };
  expect(buildRepairedUserRecord(authUser, store, previous, "sin-correo@quorvi.co")).toEqual({
    ...previous,
    role: "master",
    storeId: "s1",
    email: "sin-correo@quorvi.co",
  });
});
