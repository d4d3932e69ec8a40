/*
 * Checks the plan of a manual refresh and the marking that makes cached copies count as old. The
 * first test compares modules and collections for different options. The second fills an in-memory
 * IndexedDB with records and a sync state, marks several modules, and reads the state back.
 */
import "fake-indexeddb/auto";
import { expect, test } from "vitest";
import { readCollectionSyncState, saveCollectionSyncState } from "./collectionSyncState";
import { cacheStoreScopedRecords } from "./recordCache";
import {
  buildManualRefreshPlan,
  MANUAL_REFRESH_MODULES,
  markManualRefreshStale,
  normalizeRefreshPlanText,
} from "./refreshPlan";

test("a refresh covers all of a store, and leaves out or adds what it is asked to", () => {
  const plan = buildManualRefreshPlan({ storeId: " centro ", reason: "  " });
  expect(plan).toMatchObject({ storeId: "centro", reason: "manual", preserveOutbox: true, preserveLocalDirty: true });
  expect(plan.modules).toEqual(MANUAL_REFRESH_MODULES);
  const light = ["inventory", "customers", "finances", "layaways", "saved_carts", "suppliers", "imports"];
  // Orders and sales go in at index 2, right after customers. The snapshot and the categories are
  // modules without a collection, so they are missing here.
  expect(plan.collections).toEqual(light.toSpliced(2, 0, "orders", "sales"));

  const talkative = buildManualRefreshPlan({
    storeId: "centro",
    includeHeavyModules: false,
    includeChats: true,
    includeSupport: true,
  });
  expect(talkative.modules.slice(-2)).toEqual(["internal_chats", "support_chats"]);
  expect(talkative.collections).toEqual(light);
  expect(normalizeRefreshPlanText(null)).toBe("");
});

test("copies that count as old keep their records, and pages ask the cloud for them again", async () => {
  await cacheStoreScopedRecords("carts", "centro", [{ id: "ana" }, { id: "luis" }]);
  await cacheStoreScopedRecords("categories", "centro", [{ id: "panes" }]);
  await saveCollectionSyncState("centro", "saved_carts", { baselineComplete: true, lastFullSyncAt: "2026-01-01" });

  // Settings is no module that can be marked, so it's skipped without an error and leaves four
  // marks for five names. The carts are reported under their name on the device.
  const modules = ["storeSnapshot", "saved_carts", "settings", "categories", "supplier_purchases"];
  expect(await markManualRefreshStale({ storeId: " centro ", modules })).toEqual([
    { storeName: "storeSnapshot", storeId: "centro", count: 0 },
    { storeName: "carts", storeId: "centro", count: 2 },
    { storeName: "categories", storeId: "centro", count: 1 },
    { storeName: "supplier_purchases", storeId: "centro", count: 0 },
  ]);
  // Only savedAt is emptied. The finished baseline and the time of the last full sync survive the
  // mark.
  const state = await readCollectionSyncState("centro", "saved_carts");
  expect(state).toMatchObject({ baselineComplete: true, lastFullSyncAt: "2026-01-01", savedAt: "" });
  expect(await markManualRefreshStale({ storeId: "  ", modules })).toEqual([]);
});
