/*
 * Sends settings operations through the outbox handler to a test cloud and checks what the store's
 * record then holds. Each test first writes store "s1" anew, so none depends on what another left
 * there. Two of them send the same operation object again, as a device does after a lost answer.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
/**
 * Loaded after the test shop is open. A static import would be evaluated before it.
 */
const { storeOutboxHandlers } = await import("./storeSettingsSync");

test("a chosen setting reaches the store's record, and leaves the others alone", async () => {
  await cloud((store) => store.set("stores", "s1", { id: "s1", name: "El Faro", catalogPhotoAspectRatio: "1:1" }));
  const change = { storeId: "s1", entityType: "settings", operationType: "update" } as const;
  const settings = { catalogPhotoAspectRatio: "3:4" };
  await storeOutboxHandlers["settings:update"]?.(createOutboxOperation({ ...change, payload: { settings } }), session);
  expect(await cloud((store) => store.get("stores", "s1"))).toMatchObject({ name: "El Faro", ...settings });
  // Without settings in the operation, the handler refuses before it starts a transaction.
  const nothing = await storeOutboxHandlers["settings:update"]?.(createOutboxOperation(change), session);
  expect(nothing).toMatchObject({ conflict: true, error: "store-settings-payload-invalid" });
});

test("a setting that somebody has changed back stays so when the first change is sent again", async () => {
  const readRatio = () => cloud((store) => store.get("stores", "s1")?.catalogPhotoAspectRatio);
  const choose = (ratio: string) => {
    const change = { storeId: "s1", entityType: "settings", operationType: "update" } as const;
    return createOutboxOperation({ ...change, payload: { settings: { catalogPhotoAspectRatio: ratio } } });
  };
  await cloud((store) => store.set("stores", "s1", { id: "s1", catalogPhotoAspectRatio: "1:1" }));
  const missed = choose("3:4");
  // The ratio goes from 1:1 to 3:4 and back to 1:1. The third pass repeats the first operation,
  // which is already noted as taken, so it writes nothing. Without that note the ratio would end
  // at 3:4.
  for (const operation of [missed, choose("1:1"), missed]) {
    await storeOutboxHandlers["settings:update"]?.(operation, session);
  }
  expect(await readRatio()).toBe("1:1");
});

test("of two people who arrange the categories, both keep what they did", async () => {
  const [bread, milk, coffee] = [
    { id: "pan", name: "Pan" },
    { id: "leche", name: "Leche" },
    { id: "cafe", name: "Café" },
  ];
  // Meanwhile the other till has renamed the milk and added coffee.
  const onOtherTill = [bread, { ...milk, name: "Lácteos" }, coffee];
  await cloud((store) => store.set("stores", "s1", { id: "s1", catalogCategories: onOtherTill }));
  // What this till saw before its own edit. The handler needs it to tell this till's changes from
  // those of others.
  const before = { catalogCategories: [bread, milk], catalogShowCategoriesFirst: false };
  const settings = { catalogCategories: [milk, { ...bread, active: false }], catalogShowCategoriesFirst: true };
  const operation = createOutboxOperation({
    storeId: "s1",
    entityType: "settings",
    operationType: "update",
    payload: { settings, before },
  });
  // The answer to the first attempt can get lost, so the operation is sent twice.
  for (const _attempt of [1, 2]) await storeOutboxHandlers["settings:update"]?.(operation, session);
  // Order and the inactive bread come from this till, the milk's new name and the coffee from the
  // other one.
  expect(await cloud((store) => store.get("stores", "s1"))).toMatchObject({
    catalogCategories: [{ ...milk, name: "Lácteos" }, { ...bread, active: false }, coffee],
    catalogShowCategoriesFirst: true,
  });
});
