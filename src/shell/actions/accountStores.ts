import { getDocsFromServer } from "firebase/firestore";
import { accountCollection } from "../../core/backend/accountPaths";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { purgeCachedStoreScopedRecords } from "../../local-first/recordCache";
import { isStoreClosed } from "../account/closedStores";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud } from "../state/cloudSession";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { isInviteMode } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { onStoreDeleted } from "./store";

/** Other devices make stores, and delete them: for whoever wants to see the account's stores as they are. */
export async function refreshStores(): Promise<void> {
  if (!canReachCloud() || isInviteMode()) return;
  const epoch = getAccountEpoch();
  const known = useCollections.getState().stores;
  const answer = await getDocsFromServer(accountCollection("stores")).catch(() => null);
  if (!answer || epoch !== getAccountEpoch()) return;
  const stores = answer.docs.map((row) => ({ ...row.data(), id: row.id }));
  mergeRowsIntoState("stores", stores);
  const deleted = known.filter(({ id }) => stores.every((store) => store.id !== id));
  for (const { id } of deleted) await leaveDeletedStore(id);
}

/**
 * Somebody has deleted a store on another device. Nobody was asked there about what waits on this one. A device of the staff
 * is put out, and hears of it by that.
 */
export async function leaveDeletedStore(storeId: string): Promise<void> {
  const { stores } = useCollections.getState();
  const store = stores.find(({ id }) => id === storeId);
  if (!store || isStoreClosed(storeId) || isInviteMode()) return;
  const others = stores.filter(({ id }) => id !== storeId);
  const next = others.find(isStoreInUse) ?? others[0];
  onStoreDeleted(next?.id ?? "", storeId);
  const name = store.name || "Esta tienda";
  const waiting = await listQueuedChanges(storeId);
  const forget = () => purgeCachedStoreScopedRecords(storeId);
  if (!waiting.length) {
    showNotification(`${name} fue eliminada desde otro dispositivo.`, "error");
    await forget();
    return;
  }
  setConfirmDialog({
    title: "Tienda eliminada",
    msg: `${name} fue eliminada desde otro dispositivo. En este dispositivo quedan ventas o cambios que no alcanzaron a subir a la nube (${waiting.length}), y ya no pueden subir.`,
    confirmText: "Borrarlos de aquí",
    cancelText: "Conservarlos",
    action: forget,
  });
}
