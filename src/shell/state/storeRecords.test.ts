import { expect, test } from "vitest";
import { getStoreOrders, getStoreRecords, getStoreSales } from "./storeRecords";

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
  expect(view([...rows, { id: "f", storeId: "s1" }], "s1").map(({ id }) => id)).toEqual([...ids, "f"]);
});
