/*
 * Checks the local notices about syncing and backups: their texts, how long each stays silent
 * after being shown, and the reasons for skipping one. The clock is passed in where a cooldown is
 * tested, so the calls within a test depend on their order.
 */
import { expect, test } from "vitest";
import { readLocalNotifications } from "./localNotices";
import { notifyLocalBackupStale, notifyLocalSyncFailed, notifyLocalSyncPending } from "./syncNotices";

const MINUTE_MS = 60_000;
const now = Date.parse("2026-09-14T10:00:00Z");

test("a store hears once an hour that changes wait, and every half hour that some failed", () => {
  const pending = { storeId: "tienda/1 ñ", pendingCount: 3 };
  const first = notifyLocalSyncPending({ ...pending, options: { now } });
  expect(first.notification?.body).toBe("Hay 3 cambio(s) locales pendientes por sincronizar.");
  expect(first.notification?.metadata).toEqual({ storeId: "tienda1", pendingCount: 3, localOnly: true });
  expect(notifyLocalSyncPending({ ...pending, options: { now: now + 59 * MINUTE_MS } }).created).toBe(false);
  // An empty id falls back to a key of its own, so the cooldown of the first store doesn't hold
  // this one back.
  expect(notifyLocalSyncPending({ ...pending, storeId: "", options: { now } }).created).toBe(true);

  const failed = { storeId: "tienda1", failedCount: 1 };
  const tellAfter = (minutes: number) =>
    notifyLocalSyncFailed({ ...failed, options: { now: now + minutes * MINUTE_MS } }).created;
  // The refused attempt at 29 minutes doesn't restart the cooldown, otherwise the one at 30 would
  // be refused too.
  expect([0, 29, 30].map(tellAfter)).toEqual([true, false, true]);
  // Two about waiting changes, from two stores, and two about failures, at 0 and 30 minutes.
  expect(readLocalNotifications("admin-notifications")).toHaveLength(4);
});

test("what a store doesn't want to hear, or doesn't concern it, isn't told", () => {
  expect(notifyLocalSyncPending({ storeId: "2", enabled: false }).skippedReason).toBe("preference-off:sync");
  expect(notifyLocalSyncFailed({ storeId: "2", failedCount: -1 }).skippedReason).toBe("no-failed-items");
  expect(notifyLocalBackupStale({ storeId: "2", enabled: false }).skippedReason).toBe("preference-off:backup");
  // The skipped call above created nothing, so no cooldown stands in the way here.
  const stale = notifyLocalBackupStale({ storeId: "2", daysSinceBackup: 9 }).notification;
  expect(stale).toMatchObject({ title: "Backup recomendado", deeplink: "/?open=sync" });
  expect(stale?.body).toContain("Hace 9 dias");
});
