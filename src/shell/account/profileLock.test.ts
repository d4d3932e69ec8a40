/*
 * Checks that a lock holds for one person in one store: an empty store id locks nothing, and
 * lifting the lock opens that store again.
 */
import { expect, test } from "vitest";
import { isProfileSelectorLocked, setProfileSelectorLocked } from "./profileLock";

test("one store's lock leaves the others of the same person open", () => {
  setProfileSelectorLocked("ana", "s1");
  setProfileSelectorLocked("ana", "");
  expect(["s1", "s2", ""].map((storeId) => isProfileSelectorLocked("ana", storeId))).toEqual([true, false, false]);
  setProfileSelectorLocked("ana", "s1", false);
  expect(isProfileSelectorLocked("ana", "s1")).toBe(false);
});
