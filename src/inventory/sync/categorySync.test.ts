import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { syncNewCategory } = await import("./categorySync");

const drinks = { id: "drinks", name: "Bebidas" };
const sweets = { id: "sweets", name: "Dulces" };
const change = { storeId: "s1", entityType: "category", operationType: "create" } as const;

test("a new category joins those that other devices made, once", async () => {
  await cloud((store) => store.set("stores", "s1", { id: "s1", catalogCategories: [drinks] }));
  const operation = createOutboxOperation({ ...change, entityId: "sweets", payload: { category: sweets } });
  await syncNewCategory(operation, session);
  await syncNewCategory(operation, session);
  const listCategories = () => cloud((store) => store.get("stores", "s1")?.catalogCategories);
  expect(await listCategories()).toEqual([drinks, sweets]);
  // Another device has deleted it since.
  await cloud((store) => store.update("stores", "s1", { catalogCategories: [drinks] }));
  await syncNewCategory(operation, session);
  expect(await listCategories()).toEqual([drinks]);

  const nameless = createOutboxOperation({ ...change, entityId: "sweets", payload: {} });
  expect(await syncNewCategory(nameless, session)).toMatchObject({ conflict: true, error: "category-payload-invalid" });
});
