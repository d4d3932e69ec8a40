import { listRecoverable } from "../../../admin/recovery/listRecoverable";
import { isOfDeletedYear } from "../../../finance/yearClose/deletedYear";
import { buildLocalBackup } from "../../../local-first/backup/backupFile";
import { restoreLocalBackupMerge } from "../../../local-first/backup/backupRestore";
import { restoreLocalRecoveryHistoryEntry } from "../../../local-first/recoveryHistory";
import { deletionActions } from "../../actions/deletion";
import { renewLostAdvances } from "../../actions/lostAdvances";
import { showReturnedRecords } from "../../loading/deviceLists";
import { useNotices } from "../../services/notices";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { getActiveStore } from "../../state/storeViews";

/** How the owner empties the store, and has records back. */

const getStore = () => getActiveStore(useSession.getState(), useCollections.getState());

/** "Recuperar local": what has left the device because the cloud lacked it. */
export async function recoverRecord(recordId: string): Promise<boolean> {
  const history = await listRecoverable(useSession.getState().activeStoreId, getStore()?.financesClosedAt);
  const entry = history.find((known) => known.recordId === recordId);
  if (!entry) return false;
  const { record } = await restoreLocalRecoveryHistoryEntry(entry.id);
  showReturnedRecords(entry.localStoreName, [record]);
  return true;
}

export async function makeBackup(): Promise<string> {
  const { activeStoreId: storeId } = useSession.getState();
  return JSON.stringify(await buildLocalBackup({ storeId, storeInfo: { id: storeId } }));
}

/** "Mezclar backup". */
export async function mergeBackup(text: string): Promise<void> {
  const { activeStoreId: targetStoreId } = useSession.getState();
  await restoreLocalBackupMerge(await renewLostAdvances(JSON.parse(text), targetStoreId), {
    targetStoreId,
    isOutdated: (source, row) => isOfDeletedYear(source, row, getStore()?.financesClosedAt),
    onRestored: showReturnedRecords,
  });
}

/** "Formatear tienda activa", with a yes to its question. Gives what the owner hears. */
export async function formatStore(): Promise<string> {
  const store = getStore();
  if (!store) throw new Error("The device doesn't know the store.");
  deletionActions.formatStore(store);
  await useNotices.getState().confirmDialog?.action?.();
  return useNotices.getState().notification?.msg ?? "";
}
