/*
 * Settles which differences between two values count as a change. The order of members and parts
 * without content don't count, while the order of a list, the type of a value and a member that
 * holds null do.
 */
import { expect, test } from "vitest";
import { hasSameContent } from "./fingerprint";

const day = new Date("2026-03-05T10:00:00Z");

test.each([
  { one: { a: 1, b: [{ c: 2 }] }, other: { b: [{ c: 2 }], a: 1, d: undefined }, isSame: true },
  { one: [1, undefined, { a: Number.NaN }], other: [1, {}], isSame: true },
  { one: { at: day }, other: { at: day.toISOString() }, isSame: true },
  { one: undefined, other: null, isSame: true },
  { one: [1, 2], other: [2, 1], isSame: false },
  { one: [], other: {}, isSame: false },
  { one: ["a"], other: { 0: "a" }, isSame: false },
  { one: { a: "1" }, other: { a: 1 }, isSame: false },
  { one: { a: null }, other: {}, isSame: false },
])("$one and $other", ({ one, other, isSame }) => {
  expect(hasSameContent(one, other)).toBe(isSame);
});

test("what both share isn't read, however long it is", () => {
  // Any property read throws here, so only the identity check that opens each comparison can get
  // past it.
  const unread = new Proxy([], {
    get() {
      throw new Error("It was read.");
    },
  });
  expect(hasSameContent({ unread, a: [1] }, { unread, a: [1] })).toBe(true);
  expect(hasSameContent({ unread, a: [1] }, { unread, a: [2] })).toBe(false);
});
