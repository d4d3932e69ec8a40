import { type DocumentReference, runTransaction } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { trackLocalFirstRefresh, trackLocalFirstRemoteSync } from "../../core/diagnostics/firestoreDebug/dataTrackers";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { withTimeout } from "../../core/runtime/timeLimits";
import {
  buildLocalSyncMarkerPatch,
  formatLocalSyncModuleList,
  type LocalSyncMarkerPatch,
  type LocalSyncModuleMarkers,
  type LocalSyncState,
  listChangedLocalSyncModules,
  normalizeLocalSyncMarkers,
  readLocalSyncModuleMarkers,
  saveLocalSyncModuleMarkers,
} from "./moduleMarkers";

const WRITE_LIMIT_MS = 7_000;

interface ShellStores {
  getActiveStoreId(): string;
  isCloudSessionReady(): boolean;
  /** Changes the record in the shell's list, where the list has it. */
  updateStore(storeId: string, change: (store: StoreRecord) => StoreRecord): void;
}

export type TouchLocalSyncMarkers = (
  modules: readonly string[],
  options?: { storeId?: string; reason?: string },
) => Promise<LocalSyncModuleMarkers | null>;

/** Tells the store's other devices what changed in the cloud. Never fails, and gives null when nothing was told. */
export function createTouchLocalSyncMarkers(shell: ShellStores): TouchLocalSyncMarkers {
  return async (modules, { storeId: givenStoreId = "", reason = "write" } = {}) => {
    const storeId = givenStoreId.trim() || shell.getActiveStoreId();
    const { patch, markers } = buildLocalSyncMarkerPatch(modules, { reason });
    const count = Object.keys(markers).length;
    if (!storeId || count === 0 || !navigator.onLine || !shell.isCloudSessionReady()) return null;
    try {
      const previous = await withTimeout(mergeIntoStore(accountDoc("stores", storeId), patch), WRITE_LIMIT_MS);
      if (!previous) return null;
      await saveOwnMarkers(storeId, previous, markers);
      shell.updateStore(storeId, (store) => mergePatch(store, patch));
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
  return runTransaction(storeDoc.firestore, async (transaction) => {
    const store = await transaction.get(storeDoc);
    if (!store.exists()) return null;
    transaction.set(storeDoc, patch, { merge: true });
    return normalizeLocalSyncMarkers(store.data().localSync?.modules);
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
): Promise<void> {
  const known = await readLocalSyncModuleMarkers(storeId);
  const unread: string[] = listChangedLocalSyncModules(previous, known);
  const own = Object.entries(markers).filter(([module]) => !unread.includes(module));
  await saveLocalSyncModuleMarkers(storeId, { ...known, ...Object.fromEntries(own) });
}

function mergePatch(store: StoreRecord, { localSync, updatedAt }: LocalSyncMarkerPatch): StoreRecord {
  const previous = store.localSync as LocalSyncState | undefined;
  const modules = { ...previous?.modules, ...localSync.modules };
  return { ...store, updatedAt, localSync: { ...previous, ...localSync, modules } };
}
