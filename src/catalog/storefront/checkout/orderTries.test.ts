/*
 * Checks when a cart gets its earlier marks again and when it gets new ones. The marks here are
 * numbered keys, so the number in an expected key tells how many times marks had been created by
 * then. The cases cover a changed and a refilled cart, a renamed store, an order that has arrived
 * and the passing of time.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { CheckoutLine } from "./checkoutRecords";
import { endOrderTries, listOrderTries, openOrderTry } from "./orderTries";

let made = 0;
/**
 * `made` rises only when `openOrderTry` calls this callback, so a repeated key proves that the
 * marks were found and not created again.
 */
const open = (cart: { items: CheckoutLine[] }, road = "checkout:luz") =>
  openOrderTry(road, cart, () => ({ key: `key-${++made}` })).key;

// Tries outlive a single test in the storage, and the expected keys count from 1, so both have to
// be reset.
beforeEach(() => {
  localStorage.clear();
  made = 0;
});

test("a cart keeps its marks until an order has arrived", () => {
  const take = (productId: string, quantity: number) => ({ productId, quantity }) as CheckoutLine;
  const [one, two] = [{ items: [take("a", 1), take("b", 1)] }, { items: [take("a", 2), take("b", 1)] }];
  const again = { items: one.items.toReversed() };
  // The reversed cart gets "key-1" because the lines are sorted before they are compared. The
  // other road keeps its own list, so the same cart gets "key-3" there.
  expect([open(one), open(two), open(again), open(one, "checkout:mar")]).toEqual(["key-1", "key-2", "key-1", "key-3"]);
  endOrderTries("checkout:luz");
  // Ending one road forgets its carts, hence "key-4", while the other road still knows "key-3".
  expect([open(one), open(one, "checkout:mar")]).toEqual(["key-4", "key-3"]);
});

test("an order without an answer is known after the store was renamed, until an order has arrived", () => {
  open({ items: [] }, "checkout:sol-ana_sol");
  expect(listOrderTries("checkout:luna-ana_sol")).toEqual([{ key: "key-1" }]);
  endOrderTries("checkout:luna-ana_sol");
  expect(listOrderTries("checkout:sol-ana_sol")).toEqual([]);
});

test("a cart that is sent again after the store was renamed stays the same order", () => {
  const named = (catalogId: string) => ({ catalogId, items: [] });
  const marks = open(named("sol-ana_sol"), "checkout:sol-ana_sol");
  // The cart's `catalogId` differs here as well, but it is left out of the comparison. The last
  // road ends in `ana_luna` instead of `ana_sol`, and counts as another store.
  expect(open(named("luna-ana_sol"), "checkout:luna-ana_sol")).toBe(marks);
  expect(open(named("luna-ana_luna"), "checkout:luna-ana_luna")).not.toBe(marks);
});

test("the same cart a day later is another order", () => {
  vi.useFakeTimers({ now: Date.parse("2026-03-05T10:00:00Z") });
  open({ items: [] });
  // 24 hours are more than the two hours of `KEPT_MS`, so the first try is filtered out and marks
  // are created a second time.
  vi.setSystemTime(Date.parse("2026-03-06T10:00:00Z"));
  expect(open({ items: [] })).toBe("key-2");
  vi.useRealTimers();
});
