/*
 * Runs the category maker against an in-memory IndexedDB and a stub shell. The stub's creation
 * callback pushes into the very list that `findStore` returns, which is how a later call finds
 * what an earlier one made.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { listOutboxOperations } from "../../local-first/outbox";
import { createCategoryMaker } from "./createCategory";

test("a category is made once, and found again in any spelling", async () => {
  const catalogCategories: object[] = [{ id: "drinks", name: "Bebidas" }];
  const createCategory = createCategoryMaker({
    beginLocalChange: () => ({ storeId: "s1", author: {} }),
    findStore: (id) => ({ id, catalogCategories }),
    onCategoryCreated: (_storeId, category) => catalogCategories.push(category),
    showNotification: vi.fn(),
    sendNow: vi.fn(),
  });
  expect(await createCategory(" bebidas ")).toEqual({ id: "drinks", name: "Bebidas" });
  const made = await createCategory("dulces típicos");
  expect(made).toMatchObject({ name: "Dulces Típicos" });
  expect(await createCategory("DULCES TÍPICOS")).toEqual({ id: made?.id, name: "Dulces Típicos" });
  const waiting = await listOutboxOperations({ storeId: "s1" });
  // Calls that found an existing category queued nothing, so one creation is waiting.
  expect(waiting.map(({ entityId }) => entityId)).toEqual([made?.id]);
  expect(await createCategory("  ")).toBe(null);
});
