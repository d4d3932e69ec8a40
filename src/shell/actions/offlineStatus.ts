/*
 * Gathers what the device knows about its backup, its storage and its readiness to work without a
 * network, and keeps it in `useBackups`. Refreshing asks for the current state, while preparing
 * goes through `prepareOfflineUse` first and tells the user how it went. Both take the store id at
 * the start and put their results in the state only if that store is still open once the waiting
 * is over. Both end by counting the device's health, which reads the shared state back, so the
 * results have to be written before it.
 */
import type { SyncedCollection } from "../../core/backend/collectionSettings";
import {
  trackOfflineHealth,
  trackOfflinePreparation,
  trackStoragePersistence,
} from "../../core/diagnostics/firestoreDebug/offlineTrackers";
import { getLocalBackupStatus } from "../../local-first/backup/backupFile";
import { readLocalBootState } from "../../local-first/localBootState";
import { checkStoragePersistence } from "../../local-first/storagePersistence";
import { isOfflineChecklistComplete, readOfflineChecklist } from "../../local-first/sync-center/offlineChecklist";
import {
  checkOfflineReadiness,
  type OfflinePreparationResult,
  prepareOfflineUse,
} from "../../local-first/sync-center/offlinePreparation";
import { buildOfflineReadinessReport, getPwaInstallState } from "../../local-first/sync-center/offlineReadiness";
import { countHeldRows } from "../loading/deviceCopies";
import { showNotification } from "../services/notices";
import { showOfflineState, useBackups } from "../state/backups";
import { useCollections } from "../state/collections";
import { useOpenStore } from "../state/openStore";
import { useSession } from "../state/session";
import { getActiveStore, getActiveStoreId } from "../state/storeViews";
import { useSyncStatus } from "../state/syncStatus";

/**
 * Reads the session anew at each call, so that a store id taken before a wait can be compared with
 * the one open after it.
 */
const getStoreId = () => getActiveStoreId(useSession.getState());

/** Reads anew how safe this device's data are, and whether it can work alone. Null without a store. */
export async function refreshBackupAndOfflineStatus() {
  const storeId = getStoreId();
  if (!storeId) return null;
  const hasBootState = await isStoreBooted();
  // These three don't depend on each other, but the readiness check needs `hasBootState`, which is
  // why that is awaited first. Each has its own catch: if the storage check fails, its place holds
  // null and the other two results still arrive.
  const [backupStatus, storageHealth, offlineStatus] = await Promise.all([
    getLocalBackupStatus(storeId).catch(() => null),
    checkStoragePersistence().catch(() => null),
    checkOfflineReadiness({ storeId, hasBootState }).catch(() => null),
  ]);
  // Somebody may have gone from store s1 to s2 during the reads. The answers for s1 are then not
  // shown under s2, though the caller still gets them.
  if (getStoreId() === storeId) {
    useBackups.setState({ localBackupStatus: backupStatus });
    // A failed readiness check leaves `lastResult` out instead of passing null; a failed storage
    // check does pass null.
    showOfflineState({ storageHealth, ...(offlineStatus && { lastResult: offlineStatus }) });
    const { usage, quota } = storageHealth?.estimate ?? {};
    trackStoragePersistence({ persisted: storageHealth?.persisted, usage, quota });
    countOfflineHealth(storeId);
  }
  return { backupStatus, storageHealth, offlineStatus };
}

/** The device knows the store, and who works in it. */
async function isStoreBooted(): Promise<boolean> {
  const session = useSession.getState();
  const state = await readLocalBootState(session.authUser?.uid ?? "").catch(() => null);
  // Either one is enough: a boot state saved for this user, or a store already in memory. A boot
  // state that can't be read counts as none.
  return state !== null || getActiveStore(session, useCollections.getState()) !== null;
}

/** Brings what it takes to open Quorvi without a network. */
export async function prepareDeviceForOffline(): Promise<void> {
  const session = useSession.getState();
  const tellProblem = (text: string) => showNotification(text, "error");
  if (!useOpenStore.getState().flags.canManageStoreSettings) {
    return tellProblem("Tu perfil no tiene permiso para preparar datos locales.");
  }
  const storeId = getActiveStoreId(session);
  if (!storeId) return tellProblem("Selecciona una tienda antes de preparar el modo sin conexion.");
  // Nothing is awaited between this check and setting `loading`, so a second press during a
  // running preparation ends here.
  if (useBackups.getState().offline.loading) return;
  showOfflineState({ loading: true });
  try {
    const { appShellReady } = await prepareStore(storeId);
    // `appShellReady` alone picks the message. A result that lists failed URLs but has it true is
    // still announced as prepared.
    if (appShellReady) showNotification("Quorvi quedo preparado para abrir con datos locales.");
    else tellProblem("Preparacion parcial: revisa el estado de respaldo local.");
  } catch (error) {
    console.warn("The device could not be prepared:", error);
    tellProblem("No se pudo preparar Quorvi para uso sin conexion.");
  } finally {
    if (getStoreId() === storeId) showOfflineState({ loading: false });
  }
}

/**
 * Prepares a store without checking permissions or showing notices, and lets a failure through to
 * its caller. Unlike the refresh, it asks for persistent storage too. The result is returned and
 * tracked even when another store has been opened meanwhile; only showing it depends on the store.
 */
export async function prepareStore(storeId: string): Promise<OfflinePreparationResult> {
  const hasBootState = await isStoreBooted();
  const result = await prepareOfflineUse({ storeId, hasBootState, requestPersistence: true });
  if (getStoreId() === storeId) showOfflineState({ lastResult: result, storageHealth: result.storage });
  trackOfflinePreparation({
    storeId,
    appShellReady: result.appShellReady,
    persisted: result.storage.persisted,
    cachedCount: result.cachedUrls.length,
    failedCount: result.failedUrls.length,
    cachedRoutes: result.criticalRoutes.cachedCount,
    missingRoutes: result.criticalRoutes.missingCount,
  });
  countOfflineHealth(storeId);
  return result;
}

/** Counts the device's state for support's statistics. */
function countOfflineHealth(storeId: string): void {
  // Takes the backup and storage results from the state instead of as arguments, so it reports
  // whatever was written there last.
  const { offline, localBackupStatus } = useBackups.getState();
  const countRecords = (name: SyncedCollection) => countHeldRows({ name, storeId });
  const pwaInstallState = getPwaInstallState();
  const report = buildOfflineReadinessReport({
    offlinePreparationState: offline,
    backupStatus: localBackupStatus,
    pwaInstallState,
    pendingCount: useSyncStatus.getState().pendingCount,
    localDataCounts: {
      inventory: countRecords("inventory"),
      customers: countRecords("customers"),
      orders: countRecords("orders"),
      sales: countRecords("sales"),
    },
    isOnline: useSession.getState().isOnline,
  });
  const { usage, quota } = offline.storageHealth?.estimate ?? {};
  // Storage figures come straight from the state, the score and routes from the report built
  // above, and the checklist is read separately for this store.
  trackOfflineHealth({
    mode: pwaInstallState.mode,
    status: report.status,
    score: report.score,
    storagePersisted: offline.storageHealth?.persisted,
    storageUsage: usage,
    storageQuota: quota,
    backupStale: report.backupAlert.backupStale,
    checklistCompleted: isOfflineChecklistComplete(readOfflineChecklist(storeId)),
    cachedRoutes: report.cachedRoutes,
    missingRoutes: report.missingRoutes,
  });
}
