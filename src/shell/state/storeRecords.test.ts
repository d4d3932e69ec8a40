/*
 * Checks which rows the views of a collection show and when they return the same array. The views
 * remember lists at module level, so a call can build on those before it, even from another test.
 */
import { expect, test } from "vitest";
import { getStoreOrders, getStoreRecords, getStoreSales } from "./storeRecords";

/**
 * Rows a and b differ only in their id, and the later one is kept.
 */
const rows = [
  { id: "a", storeId: "s1", orderNumber: "1" },
  { id: "b", storeId: "s1", orderNumber: "1" },
  { id: "c", storeId: "s1", orderNumber: "2", status: "canceled" },
  { id: "d", storeId: "s1", orderNumber: "3", status: "deleted" },
  { id: "e", storeId: "s2", orderNumber: "1" },
];

test.each([
  { shown: "records", view: getStoreRecords, ids: ["a", "b", "c", "d"] },
  { shown: "sales", view: getStoreSales, ids: ["b"] },
  { shown: "orders", view: getStoreOrders, ids: ["b", "c", "d"] },
])("a page gets the open store's $shown, in the same array until they change", ({ view, ids }) => {
  const shown = view(rows, "s1");
  expect(shown.map(({ id }) => id)).toEqual(ids);
  expect(view(rows, "s1")).toBe(shown);
  expect(view(rows, "s2").map(({ id }) => id)).toEqual(["e"]);
  expect(view(rows, "s1")).toBe(shown);
  expect(view([...rows, { id: "f", storeId: "s1" }], "s1").map(({ id }) => id)).toEqual([...ids, "f"]);
});

test("a second copy that comes later takes the first one's place, and another store's sale changes nothing", () => {
  const shown = getStoreSales(rows, "s1");
  const withCopy = [...rows, { id: "z", storeId: "s1", orderNumber: "1" }];
  expect(getStoreSales(withCopy, "s1").map(({ id }) => id)).toEqual(["z"]);
  expect(getStoreSales(rows, "s1")).toBe(shown);
  // The line above made rows the newest list of s1 again. Reading withCopy once more lets the next
  // call continue from it; from rows, z would count as a possible copy and a new array would be
  // built.
  const copies = getStoreSales(withCopy, "s1");
  expect(getStoreSales([...withCopy, { id: "g", storeId: "s2", orderNumber: "7" }], "s1")).toBe(copies);
});

test("a changed sale keeps its place, a voided one goes, and a copy that gets worse gives way to the better one", () => {
  const [first, second] = [
    { id: "a", storeId: "s1", orderNumber: "1", updatedAt: "2026-01-15T10:00:00.000Z" },
    { id: "b", storeId: "s1", orderNumber: "2", updatedAt: "2026-01-15T10:00:00.000Z" },
  ];
  const copy = { ...second, id: "c", updatedAt: "2026-01-15T09:00:00.000Z" };
  const showAfter = (...records: (typeof first)[]) => getStoreSales(records, "s1").map(({ id }) => id);
  expect(showAfter(first, second, copy)).toEqual(["a", "b"]);
  expect(getStoreSales([{ ...first, total: 1 }, second, copy], "s1")).toEqual([{ ...first, total: 1 }, second]);
  // The time of b falls from 10:00 to 08:00, behind the 09:00 of c. Changing b in its place would
  // leave c hidden, so the whole list has to be compared again.
  expect(showAfter(first, { ...second, updatedAt: "2026-01-15T08:00:00.000Z" }, copy)).toEqual(["a", "c"]);
  // The record first has no status of its own, so "canceled" survives the merge.
  expect(showAfter(Object.assign({ status: "canceled" }, first), second, copy)).toEqual(["b"]);
});
