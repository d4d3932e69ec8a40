import { useEffect } from "react";
import type { BackupReminderState } from "../../local-first/sync-center/offlineReadiness";
import type { SyncCenterSummary } from "../../local-first/sync-center/syncCenterItems";
import {
  notifyLocalBackupMissing,
  notifyLocalBackupStale,
  notifyLocalSyncFailed,
  notifyLocalSyncPending,
} from "../../notifications/syncNotices";
import { useOpenStore } from "../state/openStore";

/** The centre itself says what waits: a banner would only cover it. */
const options = { emit: false };

/** While the centre is open, the store's notices tell of an old backup and of changes that wait. */
export function useSyncReminders(backup: BackupReminderState | null, { active, failed }: SyncCenterSummary): void {
  const { store } = useOpenStore();
  const storeId = store?.id ?? "";
  const tellsOfBackups = store?.notificationBackupsEnabled !== false;
  const tellsOfSync = store?.notificationSyncEnabled !== false;
  // Nothing is said of copies before the device has been asked for them.
  const message = backup?.alerts[0] ?? "";
  const daysSinceBackup = backup?.manualAgeDays ?? null;
  useEffect(() => {
    if (!storeId || !message) return;
    const notice = { storeId, message, enabled: tellsOfBackups };
    if (daysSinceBackup === null) notifyLocalBackupMissing(notice);
    else notifyLocalBackupStale({ ...notice, daysSinceBackup });
  }, [storeId, message, daysSinceBackup, tellsOfBackups]);
  useEffect(() => {
    if (!storeId) return;
    if (failed > 0) notifyLocalSyncFailed({ storeId, failedCount: failed, enabled: tellsOfSync, options });
    else if (active > 0) notifyLocalSyncPending({ storeId, pendingCount: active, enabled: tellsOfSync, options });
  }, [storeId, active, failed, tellsOfSync]);
}
