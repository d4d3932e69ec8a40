import { useEffect } from "react";
import type { BackupReminderState } from "../../local-first/sync-center/offlineReadiness";
import type { SyncCenterSummary } from "../../local-first/sync-center/syncCenterItems";
import {
  notifyLocalBackupMissing,
  notifyLocalBackupStale,
  notifyLocalSyncFailed,
  notifyLocalSyncPending,
} from "../../notifications/syncNotices";
import { rememberNotice, showNotification } from "../services/notices";
import { useOpenStore } from "../state/openStore";

/** The shell's own banner for them offers to open the centre, which is open already. */
const options = { emit: false };

/** While the centre is open, the store's notices tell of an old backup and of changes that wait. */
export function useSyncReminders(backup: BackupReminderState | null, { active, failed }: SyncCenterSummary): void {
  const { store } = useOpenStore();
  const storeId = store?.id ?? "";
  const tellsOfBackups = store?.notificationBackupsEnabled !== false;
  const tellsOfSync = store?.notificationSyncEnabled !== false;
  // Until the device has been asked for copies, nothing is said about them.
  const message = backup?.alerts[0] ?? "";
  const daysSinceBackup = backup?.manualAgeDays ?? null;
  useEffect(() => {
    if (!storeId || !message) return;
    const notice = { storeId, message, enabled: tellsOfBackups, options };
    const { notification } =
      daysSinceBackup === null
        ? notifyLocalBackupMissing(notice)
        : notifyLocalBackupStale({ ...notice, daysSinceBackup });
    if (notification) showNotification(`${notification.title}: ${notification.body}`, "warning");
  }, [storeId, message, daysSinceBackup, tellsOfBackups]);
  useEffect(() => {
    if (!storeId) return;
    const notice = { storeId, enabled: tellsOfSync, options };
    const { notification } =
      failed > 0
        ? notifyLocalSyncFailed({ ...notice, failedCount: failed })
        : notifyLocalSyncPending({ ...notice, pendingCount: active });
    // The centre itself says what waits: a banner would only cover it.
    if (notification) rememberNotice(`${notification.title}: ${notification.body}`, "warning");
  }, [storeId, active, failed, tellsOfSync]);
}
