/*
 * Checks both halves of the list's order: how products are ranked and compared in each mode, and
 * how the chosen mode is kept on the device. Ranking runs as the list would use it, each product
 * ranked once and the results sorted. The storage cases write and read real localStorage entries,
 * so they depend on the cleanup after each test.
 */
import { afterEach, expect, test, vi } from "vitest";
import {
  compareRanked,
  createRanking,
  getInventorySortStorageKey,
  type InventorySortMode,
  readInventorySortMode,
  writeInventorySortMode,
} from "./inventorySort";

// Without this, a saved mode or the getItem that throws would carry over into later tests.
afterEach(() => {
  vi.restoreAllMocks();
  localStorage.clear();
});

/**
 * The two undated products have equal stock, so only their names can part them: "Árbol" comes
 * before "banano" despite its accent and capital.
 */
const products = [
  { id: "undated-b", name: "banano", stock: 5 },
  { id: "undated-a", name: "Árbol", stock: 5 },
  { id: "old", name: "Olla", stock: 9, createdAt: "2025-01-01", updatedAt: "2026-03-01" },
  { id: "new", name: "Nevera", stock: 0, createdAt: "2026-02-01" },
];

// In best_selling only undated-b has sales; the others tie at 0 and fall back to the newest
// creation date. In updated_recent, "new" was never updated and counts by its creation in
// February, behind the March update of "old".
test.each<{ mode: InventorySortMode; order: string[] }>([
  { mode: "created_recent", order: ["new", "old", "undated-a", "undated-b"] },
  { mode: "best_selling", order: ["undated-b", "new", "old", "undated-a"] },
  { mode: "updated_recent", order: ["old", "new", "undated-a", "undated-b"] },
  { mode: "oldest", order: ["old", "new", "undated-a", "undated-b"] },
  { mode: "low_stock", order: ["new", "undated-a", "undated-b", "old"] },
])("$mode puts $order.0 first", ({ mode, order }) => {
  const rank = createRanking({ mode, inventoryItems: products, salesByProduct: new Map([["undated-b", 2]]) });
  const sorted = products.map(rank).sort(compareRanked);
  expect(sorted.map(({ product }) => product.id)).toEqual(order);
});

test("each profile keeps its order of a store's list", () => {
  expect(getInventorySortStorageKey({ storeId: "tienda 1" })).toBe("quorvi-inventory-sort:all:tienda%201:default");
  const owner = { storeId: "s1", profileId: "ana" };
  expect(writeInventorySortMode({ ...owner, mode: "oldest" })).toBe("oldest");
  expect(readInventorySortMode(owner)).toBe("oldest");
  expect(readInventorySortMode({ ...owner, profileId: "luis" })).toBe("created_recent");
  // An unknown mode is replaced before it is stored, so it overwrites "oldest" with the default.
  expect(writeInventorySortMode({ ...owner, mode: "price" })).toBe("created_recent");
  // A storage that throws has to give the default order instead of an error.
  vi.spyOn(Storage.prototype, "getItem").mockImplementation(() => {
    throw new Error("blocked");
  });
  expect(readInventorySortMode(owner)).toBe("created_recent");
});
