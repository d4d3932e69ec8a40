import { useEffect } from "react";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import type { StoreCollection } from "../../core/rules/storeCollections";
import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import {
  finishDeletion,
  listPendingDeletions,
  type PendingDeletion,
  storeDeletion,
  takeBackDeletion,
  UNDO_MS,
} from "../../local-first/deleteWithUndo";
import { listLocalSyncModules } from "../../local-first/sync/moduleMarkers";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { showNotification } from "../services/notices";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { isDeletionPending, setDeletionPending } from "../state/pendingDeletions";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { useSyncStatus } from "../state/syncStatus";
import { addRecordToStateIfMissing, removeRecordFromState } from "./record";

const DELETION_TEXTS = { deleted: "Elemento eliminado.", restored: "Acción deshecha" };

/** Takes a record away at once. For some seconds it can be had back; then the cloud deletes it too. */
export async function deleteRecordWithUndo(
  collectionName: StoreCollection,
  id: string,
  record: { storeId?: string },
  texts = DELETION_TEXTS,
): Promise<void> {
  const deletion = describeDeletion(collectionName, id, record, UNDO_MS);
  const action = { label: "DESHACER", onClick: () => undoDeletion(deletion, texts.restored), durationMs: UNDO_MS };
  showNotification(texts.deleted, "success", action);
  await beginDeletion(deletion);
}

/**
 * Deletes something that was made only just now and isn't wanted, without an undo. Returns false if it is still there,
 * which the person has been told.
 */
export async function deleteRecord(
  collectionName: StoreCollection,
  id: string,
  record: { storeId?: string },
): Promise<boolean> {
  return beginDeletion(describeDeletion(collectionName, id, record, 0));
}

/** Follows deletions that were stored in another commit, together with something else. */
export function followKeptDeletions(deletions: readonly PendingDeletion[]): void {
  for (const deletion of deletions) hide(deletion);
  void finishPendingDeletions();
}

function describeDeletion(
  collectionName: StoreCollection,
  id: string,
  record: { storeId?: string },
  undoMs: number,
): PendingDeletion {
  const storeId = record.storeId || getActiveStoreId(useSession.getState());
  const itemData = { ...record, id, storeId };
  return { ownerUid: getAccountDataOwner(), storeId, collectionName, id, itemData, dueAt: Date.now() + undoMs };
}

async function beginDeletion(deletion: PendingDeletion): Promise<boolean> {
  hide(deletion);
  try {
    await storeDeletion(deletion);
  } catch (error) {
    console.warn("A deletion could not be kept on the device:", error);
    tellFailure(deletion, deletion.itemData);
    return false;
  }
  void finishPendingDeletions();
  return true;
}

async function undoDeletion(deletion: PendingDeletion, restoredText: string): Promise<void> {
  const itemData = Date.now() < deletion.dueAt ? await takeBackDeletion(deletion) : null;
  if (!itemData) return;
  show(deletion, itemData);
  showNotification(restoredText);
}

/** Finishes waiting deletions, also those from before the application was closed or the network went. */
export function usePendingDeletions(): void {
  const canDelete = useCanReachCloud();
  useEffect(() => {
    if (!canDelete) return;
    void finishPendingDeletions();
    // A deletion lets the record's last change go first.
    return useSyncStatus.subscribe(finishPendingDeletions);
  }, [canDelete]);
}

let lastRun = Promise.resolve();

/** Finishes deletions one run at a time, so that nothing is deleted or restored twice. */
export function finishPendingDeletions(): Promise<void> {
  lastRun = lastRun.then(finishDueDeletions).catch((error) => {
    console.warn("What was deleted could not be read on the device:", error);
  });
  return lastRun;
}

let timer: ReturnType<typeof setTimeout> | undefined;

async function finishDueDeletions(): Promise<void> {
  const epoch = getAccountEpoch();
  const deletions = await listPendingDeletions(getAccountDataOwner());
  if (epoch !== getAccountEpoch()) return;
  // After a restart, nothing else keeps a list that is read, or a late change, from bringing the record back.
  for (const deletion of deletions) if (!isDeletionPending(deletion.collectionName, deletion.id)) hide(deletion);
  for (const deletion of deletions) {
    if (epoch !== getAccountEpoch()) return;
    const remainingMs = deletion.dueAt - Date.now();
    // More than the whole time is left when somebody has set the clock back.
    const canBeUndone = remainingMs > 0 && remainingMs <= UNDO_MS;
    if (canBeUndone) {
      clearTimeout(timer);
      timer = setTimeout(finishPendingDeletions, remainingMs);
    } else if (canReachCloud()) {
      await deleteInCloud(deletion);
    }
  }
}

async function deleteInCloud(deletion: PendingDeletion): Promise<void> {
  const { storeId, collectionName } = deletion;
  try {
    hide(deletion);
    if ((await isStockWaiting(deletion)) || !(await finishDeletion(deletion))) return;
    hide(deletion);
    setDeletionPending(collectionName, deletion.id, false);
    const modules = listLocalSyncModules([collectionName]);
    if (modules.length) await touchLocalSyncMarkers(modules, { storeId, reason: `delete-${collectionName}` });
  } catch (error) {
    // Whatever else happened passes: the line was gone, or the session just ended. Then it is tried again.
    if (!isPermissionDeniedError(error)) return;
    const itemData = await takeBackDeletion(deletion);
    if (itemData) tellFailure(deletion, itemData);
  }
}

/** A sale of it that still waits here takes its stock first: afterwards somebody would have to look into what is missing. */
async function isStockWaiting({ collectionName, id, storeId }: PendingDeletion): Promise<boolean> {
  return collectionName === "inventory" && (await listProductsWithWaitingStock(storeId)).has(id);
}

function tellFailure(deletion: PendingDeletion, itemData: object): void {
  show(deletion, itemData);
  showNotification("No se pudo eliminar. El elemento se restauro en este dispositivo.", "error");
}

function hide({ collectionName, id, storeId }: PendingDeletion): void {
  setDeletionPending(collectionName, id, true);
  removeRecordFromState(collectionName, id, { storeId });
}

function show({ collectionName, id }: PendingDeletion, itemData: object): void {
  setDeletionPending(collectionName, id, false);
  addRecordToStateIfMissing(collectionName, id, itemData);
}
