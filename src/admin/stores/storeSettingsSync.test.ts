import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { createOutboxOperation } from "../../local-first/outbox";
import { openTestShop } from "../../local-first/testing/openTestShop";

const { session, cloud } = await openTestShop();
const { storeOutboxHandlers } = await import("./storeSettingsSync");

test("a chosen setting reaches the store's record, and leaves the others alone", async () => {
  await cloud((store) => store.set("stores", "s1", { id: "s1", name: "El Faro", catalogPhotoAspectRatio: "1:1" }));
  const change = { storeId: "s1", entityType: "settings", operationType: "update" } as const;
  const settings = { catalogPhotoAspectRatio: "3:4" };
  await storeOutboxHandlers["settings:update"]?.(createOutboxOperation({ ...change, payload: { settings } }), session);
  expect(await cloud((store) => store.get("stores", "s1"))).toMatchObject({ name: "El Faro", ...settings });
  const nothing = await storeOutboxHandlers["settings:update"]?.(createOutboxOperation(change), session);
  expect(nothing).toMatchObject({ conflict: true, error: "store-settings-payload-invalid" });
});
