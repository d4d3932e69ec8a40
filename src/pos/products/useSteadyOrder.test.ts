/*
 * Checks with one-letter ids how a shown order is carried over to a new list.
 */
import { expect, test } from "vitest";
import { keepOrder } from "./useSteadyOrder";

const list = (ids: string) => [...ids].map((id) => ({ id }));

// In the fifth case both have four items, so the shared end "cd" stays, b drops out and x follows
// a: "axcd".
test.each([
  { shown: "", listed: "abc", kept: "abc" },
  { shown: "abcde", listed: "acbde", kept: "abcde" },
  { shown: "abc", listed: "xabc", kept: "abcx" },
  { shown: "abcd", listed: "cad", kept: "acd" },
  { shown: "abcd", listed: "xacd", kept: "axcd" },
  { shown: "abc", listed: "xyz", kept: "xyz" },
])("where «$shown» is shown, «$listed» is shown as «$kept»", ({ shown, listed, kept }) => {
  // These are new objects, so `includes` below fails if a shown record is returned instead of the
  // listed one.
  const items = list(listed);
  const order = keepOrder(list(shown), items);
  expect(order.map(({ id }) => id).join("")).toBe(kept);
  // As they are now.
  expect(order.every((item) => items.includes(item))).toBe(true);
});
