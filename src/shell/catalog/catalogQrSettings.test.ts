/*
 * Checks that of two versions of a store's poster settings the one with the later `updatedAt` is
 * kept, in the record and in the device's state.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { openPublishingShop } from "./testing/openPublishingShop";

const { openStore } = await openPublishingShop();
const { useCollections } = await import("../state/collections");
const { persistCatalogQrSettings } = await import("./catalogQrSettings");

test("a poster that waited for the network doesn't undo what another device has changed since", async () => {
  const { store, change, read } = await openStore("poster");
  const other = { phoneText: "other", updatedAt: "2026-01-02T10:00:00.000Z" };
  await change("stores", store.id, { catalogQrSettings: other });
  // Reads both places, since they could drift apart if just one were updated.
  const readKept = async () => [
    (await read("stores", store.id)).catalogQrSettings,
    useCollections.getState().stores[0]?.catalogQrSettings,
  ];
  // January 1 is older than the January 2 already kept, so this save changes nothing; January 3
  // below replaces it.
  await persistCatalogQrSettings({ phoneText: "waited", updatedAt: "2026-01-01T10:00:00.000Z" });
  expect(await readKept()).toEqual([other, other]);

  const own = { phoneText: "own", updatedAt: "2026-01-03T10:00:00.000Z" };
  await persistCatalogQrSettings(own);
  expect(await readKept()).toEqual([own, own]);
});
