import type { DocumentReference } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { trackLocalFirstRefresh, trackLocalFirstRemoteSync } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { withTimeout } from "../../core/runtime/timeLimits";
import {
  buildLocalSyncMarkerPatch,
  formatLocalSyncModuleList,
  type LocalSyncMarkerPatch,
  type LocalSyncModuleMarkers,
  listChangedLocalSyncModules,
  normalizeLocalSyncMarkers,
  normalizeLocalSyncModules,
  readLocalSyncModuleMarkers,
  saveLocalSyncModuleMarkers,
  shortenLocalSyncMarkers,
} from "./moduleMarkers";
import { forgetToldChanges, noteUntoldChanges } from "./untoldChanges";

const WRITE_LIMIT_MS = 7_000;

interface ShellStores {
  getActiveStoreId(): string;
  isCloudSessionReady(): boolean;
  /** What the store's record will tell to this device too, and is known here. */
  keepMarkers(storeId: string, markers: LocalSyncModuleMarkers): void;
}

type TouchLocalSyncMarkers = (
  modules: readonly string[],
  options?: { storeId?: string; reason?: string },
) => Promise<LocalSyncModuleMarkers | null>;

/**
 * Tells the store's other devices what changed in the cloud, with what couldn't be told before. Never fails, and gives null
 * when nothing was told.
 */
export function createTouchLocalSyncMarkers(shell: ShellStores): TouchLocalSyncMarkers {
  return async (modules, { storeId: givenStoreId = "", reason = "write" } = {}) => {
    const storeId = givenStoreId.trim() || shell.getActiveStoreId();
    const known = normalizeLocalSyncModules(modules);
    const untold = storeId ? noteUntoldChanges(storeId, known) : {};
    const { patch, markers } = buildLocalSyncMarkerPatch(Object.keys(untold), { reason });
    const count = Object.keys(markers).length;
    if (count === 0 || !isDeviceOnline() || !shell.isCloudSessionReady()) return null;
    try {
      const previous = await withTimeout(mergeIntoStore(accountDoc("stores", storeId), patch), WRITE_LIMIT_MS);
      // Deleted, or of an account that isn't open any more: that one tells it when it returns.
      if (!previous) return null;
      forgetToldChanges(storeId, untold);
      shell.keepMarkers(storeId, await saveOwnMarkers(storeId, previous, markers));
      trackLocalFirstRemoteSync({
        module: "local-sync-marker",
        storeName: formatLocalSyncModuleList(modules),
        operation: "setDoc-merge",
        reason,
        count,
      });
      return markers;
    } catch {
      trackLocalFirstRefresh({ storeId, reason, module: "local-sync-marker", status: "failed" });
      return null;
    }
  };
}

/** Gives the markers that stood there before. Null for a store that another device has deleted: it stays so. */
function mergeIntoStore(
  storeDoc: DocumentReference,
  patch: LocalSyncMarkerPatch,
): Promise<LocalSyncModuleMarkers | null> {
  return runCloudTransaction(storeDoc.firestore, async (transaction) => {
    const store = await transaction.get(storeDoc);
    if (!store.exists()) return null;
    const previous = normalizeLocalSyncMarkers(store.data().localSync?.modules);
    const modules = { ...shortenLocalSyncMarkers(previous), ...patch.localSync.modules };
    // Not merged: with anything else in the field, the cloud would take no news from anybody but the owner.
    transaction.update(storeDoc, { ...patch, localSync: { ...patch.localSync, modules } });
    return previous;
  });
}

/**
 * This device knows its own change, but not what another wrote just before: such a module keeps its older marker here,
 * so that the next comparison reads it again.
 */
async function saveOwnMarkers(
  storeId: string,
  previous: LocalSyncModuleMarkers,
  markers: LocalSyncModuleMarkers,
): Promise<LocalSyncModuleMarkers> {
  const known = await readLocalSyncModuleMarkers(storeId);
  const unread: string[] = listChangedLocalSyncModules(previous, known);
  const own = Object.fromEntries(Object.entries(markers).filter(([module]) => !unread.includes(module)));
  await saveLocalSyncModuleMarkers(storeId, { ...known, ...own });
  return own;
}
