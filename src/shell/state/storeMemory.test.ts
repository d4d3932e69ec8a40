/*
 * Checks by object identity when a store memory keeps its work and when it makes it anew.
 */
import { expect, test } from "vitest";
import { resetAccount } from "./resetAccount";
import { createStoreMemory } from "./storeMemory";

test("what a page worked out stays for its next visit, until another store opens or the account ends", () => {
  const getWork = createStoreMemory(() => ({}));
  const first = getWork("centro");
  expect(getWork("centro")).toBe(first);
  const second = getWork("norte");
  expect(second).not.toBe(first);
  // Only one store is remembered, so opening norte has pushed centro's work out.
  expect(getWork("centro")).not.toBe(first);
  const last = getWork("centro");
  resetAccount();
  expect(getWork("centro")).not.toBe(last);
});
