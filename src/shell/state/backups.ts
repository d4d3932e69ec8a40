import { create } from "zustand";
import type { BackupStatus } from "../../local-first/backup/backupFile";
import type { BackupPreview } from "../../local-first/backup/backupPreview";
import type { BackupRestoreResult } from "../../local-first/backup/backupRestore";
import type { OfflinePreparationState } from "../../local-first/sync-center/offlineReadiness";
import { useSession } from "./session";
import { getActiveStoreId } from "./storeViews";

/** The state of the window in which somebody looks at a backup before it is merged into the store. */
interface BackupPanelState {
  loading: boolean;
  preview: BackupPreview | null;
  restoring: boolean;
  lastRestore: BackupRestoreResult | null;
}

interface Backups {
  /** Null until the device has been asked. */
  localBackupStatus: BackupStatus | null;
  /** How well the device is prepared for a day without a network. */
  offline: OfflinePreparationState;
  /** A backup is being written. */
  localBackupBusy: boolean;
  panel: BackupPanelState;
}

const none: Backups = {
  localBackupStatus: null,
  offline: { loading: false, autoPreparing: false, lastResult: null, storageHealth: null },
  localBackupBusy: false,
  panel: { loading: false, preview: null, restoring: false, lastRestore: null },
};

/** Outlives the window that shows it: a preview is still there when the window opens again. */
export const useBackups = create<Backups>(() => none);

export function showBackupPanel(change: Partial<BackupPanelState>): void {
  useBackups.setState(({ panel }) => ({ panel: { ...panel, ...change } }));
}

export function showOfflineState(change: Partial<OfflinePreparationState>): void {
  useBackups.setState(({ offline }) => ({ offline: { ...offline, ...change } }));
}

// A file that was looked at for one store isn't merged into the next by mistake.
useSession.subscribe((session, previous) => {
  if (getActiveStoreId(session) !== getActiveStoreId(previous)) useBackups.setState(none);
});
