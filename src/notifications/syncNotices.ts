/*
 * Creates the notices on this device that remind a store of backups and of changes that haven't
 * been synced. Each exported function first checks the store's preference, then whether there is
 * anything to tell, and only then words the notice. They all end in notify, which adds the store,
 * the dedupe key and the cooldown before handing over to createLocalNotification. That result, or
 * a skip with its reason, goes back to the caller.
 */
import { toText } from "../core/rules/text";
import { createLocalNotification, type LocalNotification, type NoticeRequest } from "./localNotices";

const MINUTE_MS = 60_000;

/**
 * In milliseconds. Both backup notices use the same day-long cooldown, but their keys differ, so
 * one doesn't silence the other.
 */
const LOCAL_SYNC_NOTICE_COOLDOWNS = Object.freeze({
  backup: 24 * 60 * MINUTE_MS,
  syncPending: 60 * MINUTE_MS,
  syncFailed: 30 * MINUTE_MS,
});

interface SyncNotice {
  storeId: string;
  /** False when the store has switched this notice off. */
  enabled?: boolean;
  /**
   * Spread after the default scope in notify, so a scopeKey given here replaces it. The tests use
   * it to set the clock.
   */
  options?: Parameters<typeof createLocalNotification>[1];
}

interface SyncNoticeResult {
  created: boolean;
  notification: LocalNotification | null;
  /** Why no notice was attempted. Missing for one that wasn't repeated because of its cooldown. */
  skippedReason?: "preference-off:backup" | "preference-off:sync" | "no-pending-items" | "no-failed-items";
}

const skip = (skippedReason: SyncNoticeResult["skippedReason"]) => ({
  created: false,
  notification: null,
  skippedReason,
});

/** Reminds the person that nobody has saved a backup of the store yet. */
export function notifyLocalBackupMissing({
  message = "",
  enabled = true,
  ...notice
}: SyncNotice & { message?: string }) {
  if (!enabled) return skip("preference-off:backup");
  return notify(notice, "local-backup-missing", LOCAL_SYNC_NOTICE_COOLDOWNS.backup, { body: message });
}

export function notifyLocalBackupStale({
  daysSinceBackup = null,
  message = "",
  enabled = true,
  ...notice
}: SyncNotice & { daysSinceBackup?: number | null; message?: string }): SyncNoticeResult {
  if (!enabled) return skip("preference-off:backup");
  const age = `Hace ${daysSinceBackup} dias no exportas una copia de seguridad.`;
  // A given message wins. Only null means that the age is unknown: 0 days still gives a sentence,
  // and 9 gives "Hace 9 dias…".
  const body = message || (daysSinceBackup === null ? "" : `${age} Protege tus datos locales con un backup manual.`);
  const metadata = { daysSinceBackup };
  return notify(notice, "local-backup-stale", LOCAL_SYNC_NOTICE_COOLDOWNS.backup, { body, metadata });
}

export function notifyLocalSyncPending({
  pendingCount = 0,
  enabled = true,
  ...notice
}: SyncNotice & { pendingCount?: number }): SyncNoticeResult {
  if (!enabled) return skip("preference-off:sync");
  // Written as a negation so that NaN is skipped as well as 0 and negative counts.
  if (!(pendingCount > 0)) return skip("no-pending-items");
  const body = `Hay ${pendingCount} cambio(s) locales pendientes por sincronizar.`;
  // This eventType replaces the one that notify derives from the kind, which would be
  // "local_sync_pending".
  const event = { eventType: "local_sync_pending_items", body, metadata: { pendingCount } };
  return notify(notice, "local-sync-pending", LOCAL_SYNC_NOTICE_COOLDOWNS.syncPending, event);
}

export function notifyLocalSyncFailed({
  failedCount = 0,
  enabled = true,
  ...notice
}: SyncNotice & { failedCount?: number }): SyncNoticeResult {
  if (!enabled) return skip("preference-off:sync");
  if (!(failedCount > 0)) return skip("no-failed-items");
  const body = `Hay ${failedCount} pendiente(s) con error. Revisa el centro de sincronizacion local.`;
  const event = { eventType: "local_sync_failed_items", body, metadata: { failedCount } };
  return notify(notice, "local-sync-failed", LOCAL_SYNC_NOTICE_COOLDOWNS.syncFailed, event);
}

/** Creates a notice. The stores on a device are reminded independently of each other. */
function notify({ storeId, options }: SyncNotice, kind: string, cooldownMs: number, event: NoticeRequest) {
  // The id becomes part of the dedupe key, so it is reduced to plain characters: "tienda/1 ñ"
  // becomes "tienda1". An id of which nothing remains shares the key of "local".
  const store =
    toText(storeId)
      .replace(/[^\w-]/g, "")
      .slice(0, 80) || "local";
  // The order of the spreads matters: an event may replace the derived eventType, but not the
  // dedupeKey, the cooldown or localOnly.
  return createLocalNotification(
    {
      eventType: kind.replaceAll("-", "_"),
      ...event,
      dedupeKey: `${kind}-${store}`,
      cooldownMs,
      metadata: { storeId: store, ...event.metadata, localOnly: true },
    },
    { scopeKey: "admin-notifications", ...options },
  );
}
