/*
 * Checks how a device learns that the cloud knows a store's owner, and for which account it
 * uploads. Server reads are replaced by lookups in a map from path to record, so a test decides
 * what exists, and when. Fake timers let the waits between tries pass at once.
 */
import type { DocumentReference } from "firebase/firestore";
import { afterEach, beforeEach, expect, test, vi } from "vitest";

const records = vi.hoisted(() => new Map<string, object>());
/**
 * Hoisted because vi.mock is moved above the other statements, and its factory needs this
 * function.
 */
const read = vi.hoisted(() => vi.fn());
vi.stubEnv("VITE_LOCAL_BACKEND_URL", "http://127.0.0.1:1");
// Only the server read is replaced. References stay real, and their paths are the keys of the map.
vi.mock("firebase/firestore", async (original) => ({ ...(await original<object>()), getDocFromServer: read }));
/**
 * Imported here, not at the top, so that the stubbed address is set first.
 */
const { developerClientListsStore, isStoreMediaOwnershipReady, resolveStoreMediaOwner } = await import(
  "./storeOwnership"
);

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
const STORE = "artifacts/QUORVI/accounts/ana/public/data/stores/s1";
const ACCOUNT = "developer_clients/ana";

beforeEach(() => {
  vi.useFakeTimers();
  records.clear();
  warn.mockClear();
  read.mockReset().mockImplementation(async ({ path }: DocumentReference) => ({
    exists: () => records.has(path),
    data: () => records.get(path),
  }));
});
afterEach(() => vi.useRealTimers());

test("a store that was just made is known as soon as it arrives", async () => {
  const isReady = isStoreMediaOwnershipReady("ana", "s1");
  setTimeout(() => records.set(STORE, {}), 400);
  await vi.runAllTimersAsync();
  await expect(isReady).resolves.toBe(true);
  // Tries fall at 0, 150 and 500 ms. The store appears at 400, so the third finds it, and each try
  // reads two documents.
  expect(read).toHaveBeenCalledTimes(6);
});

// Ids are compared trimmed, and only members at the top level count, so a nested store.id names
// nothing.
test.each([
  [{ catalogVerificationStoreId: " s1 " }, true],
  [{ store: { id: "s1" } }, false],
])("the account's entry %j names the store: %s", async (account, isNamed) => {
  records.set(ACCOUNT, account);
  const isReady = isStoreMediaOwnershipReady("ana", "s1");
  await vi.runAllTimersAsync();
  await expect(isReady).resolves.toBe(isNamed);
  expect(warn).not.toHaveBeenCalled();
});

// Each of the five tries fails, yet only the last error is reported, after the final one.
test("without an answer the store isn't known, and the reason is told once", async () => {
  read.mockRejectedValue(new Error("unavailable"));
  const isReady = isStoreMediaOwnershipReady("ana", "s1");
  await vi.runAllTimersAsync();
  await expect(isReady).resolves.toBe(false);
  expect(warn).toHaveBeenCalledExactlyOnceWith(expect.any(String), new Error("unavailable"));
  // A blank id is answered before any read.
  await expect(isStoreMediaOwnershipReady("ana", " ")).resolves.toBe(false);
});

test("an entry without a store doesn't name a nameless one", () => {
  expect(developerClientListsStore({ storeId: "" }, " ")).toBe(false);
});

const session = { ownerUid: "owner", storeId: "s1", profileId: "p1", anonymousUid: "device" };
// The owner's account is used only if both the store and the signed-in uid match the session; the
// invite id then joins device, owner and store.
test.each([
  ["the owner's own device", "s1", "owner", null, ["owner", ""]],
  ["an invited device", " s1 ", "device", session, ["owner", "device_owner_s1"]],
  ["a device invited to another store", "s2", "device", session, ["device", ""]],
  ["a device whose session belongs to another sign-in", "s1", "other", session, ["other", ""]],
])("%s uploads for the right account", (_, storeId, uid, invited, [accountOwnerUid, profileInviteSessionId]) => {
  const owner = resolveStoreMediaOwner(storeId, uid, invited);
  expect(owner).toEqual({ accountOwnerUid, profileInviteSessionId, storeId: storeId.trim() });
});
