/*
 * Describes the open store, its profiles and its user for a backup, and reports a backup's size
 * and record total to diagnostics. The context is read from the state at the moment of the call,
 * so a later change of store doesn't reach it.
 */
import { trackLocalBackup } from "../../core/diagnostics/firestoreDebug/offlineTrackers";
import type { BackupRequest, LocalBackupFile } from "../../local-first/backup/backupFile";
import { useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { getSyncCenterExportContext } from "../sync/syncCenterActions";

/** Whose backup it is: the same for each that the shell builds. */
export function buildBackupContext() {
  const session = useSession.getState();
  const collections = useCollections.getState();
  const storeId = getActiveStoreId(session);
  return {
    storeId,
    storeInfo: { ...getActiveStore(session, collections), storeId, id: storeId },
    userInfo: getSyncCenterExportContext().userInfo,
    profiles: collections.profiles.filter((profile) => profile.storeId === storeId),
    settings: { localBootStatus: session.localBootStatus },
  } satisfies BackupRequest;
}

type CountedBackup = Pick<LocalBackupFile, "storeId" | "type" | "sizeBytes" | "counts">;

/** Counts a backup for support's statistics. */
export function countBackup({ storeId, type, sizeBytes, counts }: CountedBackup): void {
  // Adds up the records of all lists: counts of 2 sales and 1 customer give 3, and a backup
  // without lists gives 0.
  const count = Object.values(counts).reduce((total, records) => total + records, 0);
  trackLocalBackup({ storeId, type, sizeBytes, count });
}
