/*
 * Sends new categories, and products that refer to them, through their outbox handlers to a test
 * cloud, and then reads what the cloud holds. The fake IndexedDB is imported first so that it
 * exists before the modules that store records load. The tests share one shop, so each begins by
 * writing the store's list anew.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded dynamically because static imports would run before the test shop is open.
 */
const { syncNewCategory } = await import("./categorySync");
const { syncInventoryProduct } = await import("./inventoryProductSync");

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
  // The id is missing from the list now, so only the note that this change was taken keeps the
  // category from coming back.
  await syncNewCategory(operation, session);
  expect(await listCategories()).toEqual([drinks]);

  const nameless = createOutboxOperation({ ...change, entityId: "sweets", payload: {} });
  expect(await syncNewCategory(nameless, session)).toMatchObject({ conflict: true, error: "category-payload-invalid" });
});

test("of two categories with the same name, made at the same time, the first has the products of both", async () => {
  await cloud((store) => store.set("stores", "s1", { id: "s1", catalogCategories: [drinks] }));
  // Differs from "Bebidas" in case and by a trailing space, which the comparison ignores.
  const twin = { id: "drinks-2", name: "bebidas " };
  // Has to run before the products are sent: it records that drinks-2 stands for drinks, and they
  // still name drinks-2.
  await syncNewCategory(createOutboxOperation({ ...change, entityId: twin.id, payload: { category: twin } }), session);
  expect(await cloud((store) => store.get("stores", "s1")?.catalogCategories)).toEqual([drinks]);

  const tea = { id: "tea", storeId: "s1", name: "Té", categoryId: twin.id };
  const send = (payload: object) => {
    const details = { storeId: "s1", entityType: "product", operationType: "update", entityId: tea.id } as const;
    return syncInventoryProduct(
      createOutboxOperation({ ...details, payload: { kind: "inventory-product-sync", ...payload } }),
      session,
    );
  };
  const readTea = () => cloud((store) => store.get("inventory", "tea"));
  await send({ mode: "create", product: tea });
  expect(await readTea()).toMatchObject({ categoryId: drinks.id });
  const patch = { name: "Té verde", categoryId: twin.id };
  // An edit names the lost id again in its patch, so it needs the same replacement as a creation.
  await send({ mode: "edit", product: { ...tea, ...patch }, baseline: tea, patch });
  expect(await readTea()).toMatchObject({ name: "Té verde", categoryId: drinks.id });
});
