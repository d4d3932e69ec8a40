/*
 * Checks that `createCategory` finds a category in whatever case it is typed, and queues only what
 * it really makes. The outbox lives in an in-memory IndexedDB.
 */
import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { listOutboxOperations } from "../../local-first/outbox";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { createCategory } from "./inlineRecords";

// Without sending, the queued operation stays where the test can count it.
vi.mock("../sync/outboxSync", () => ({ requestOutboxSync: vi.fn() }));

test("a category is made once, and found again in any spelling", async () => {
  useSession.setState({ activeStoreId: "s1" });
  useCollections.setState({ stores: [{ id: "s1", catalogCategories: [{ id: "drinks", name: "Bebidas" }] }] });
  expect(await createCategory(" bebidas ")).toEqual({ id: "drinks", name: "Bebidas" });
  const made = await createCategory("dulces típicos");
  expect(made).toMatchObject({ name: "Dulces Típicos" });
  expect(await createCategory("DULCES TÍPICOS")).toEqual({ id: made?.id, name: "Dulces Típicos" });
  const waiting = await listOutboxOperations({ storeId: "s1" });
  // Three names were given, but only one operation waits: the other two found a category that was
  // there.
  expect(waiting.map(({ entityId }) => entityId)).toEqual([made?.id]);
  expect(await createCategory("  ")).toBe(null);
});
