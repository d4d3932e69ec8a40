import { getDocFromServer, getDocsFromServer } from "firebase/firestore";
import { useEffect } from "react";
import { forgetStoreOnDevice } from "../../admin/deletion/forgetStore";
import { accountCollection, deletedStoreDoc } from "../../core/backend/accountPaths";
import { isStoreInUse } from "../../core/rules/storeStatus";
import { waitForIdlePage } from "../../core/runtime/idlePage";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { isStoreClosed } from "../account/closedStores";
import { setConfirmDialog, showNotification } from "../services/notices";
import { canReachCloud, useCanReachCloud } from "../state/cloudSession";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { isInviteMode, useInvite } from "../state/invite";
import { getAccountEpoch } from "../state/resetAccount";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { isMultiStoreProfile, returnHome } from "./multiStoreAccess";
import { onStoreDeleted } from "./store";

const IDLE_PAGE = { limitMs: 5_000, fallbackMs: 2_000 };

/** Follows what other devices did to the account's stores while this one was off or without a network. */
export function useAccountStores(): void {
  const canRead = useCanReachCloud();
  useEffect(() => {
    if (canRead) void waitForIdlePage(IDLE_PAGE).then(refreshStores);
  }, [canRead]);
}

/** Other devices make stores, and delete them: for whoever wants to see the account's stores as they are. */
export async function refreshStores(): Promise<void> {
  const mayList = !isInviteMode() || isMultiStoreProfile(useSession.getState(), useInvite.getState().session);
  if (!canReachCloud() || !mayList) return;
  const epoch = getAccountEpoch();
  const known = useCollections.getState().stores;
  const answer = await getDocsFromServer(accountCollection("stores")).catch(() => null);
  if (!answer || epoch !== getAccountEpoch()) return;
  const stores = answer.docs.map((row) => ({ ...row.data(), id: row.id }));
  // The open one is followed by itself, with what waits here to be sent for it.
  const openId = getActiveStoreId(useSession.getState());
  mergeRowsIntoState(
    "stores",
    stores.filter(({ id }) => id !== openId),
  );
  const deleted = known.filter(({ id }) => stores.every((store) => store.id !== id));
  for (const { id } of deleted) await leaveDeletedStore(id);
}

/**
 * Whether somebody deleted the store. If the cloud has merely lost it, this device may have the last copy of
 * everything.
 */
async function isStoreDeleted(storeId: string): Promise<boolean> {
  const note = await getDocFromServer(deletedStoreDoc(storeId)).catch(() => null);
  return note?.exists() ?? false;
}

/**
 * Leaves a store that was deleted on another device, where nobody was asked about the changes waiting here. The devices
 * that were let into it don't need this: they lose their access.
 */
async function leaveDeletedStore(storeId: string): Promise<void> {
  if (isStoreClosed(storeId) || !(await isStoreDeleted(storeId))) return;
  const { stores } = useCollections.getState();
  const store = stores.find(({ id }) => id === storeId);
  // This device may have deleted it, or heard of it twice.
  if (!store || isStoreClosed(storeId)) return;
  const others = stores.filter(({ id }) => id !== storeId);
  const next = others.find(isStoreInUse) ?? others[0];
  if (isInviteMode() && getActiveStoreId(useSession.getState()) === storeId) returnHome({ isMember: true });
  onStoreDeleted(next?.id ?? "", storeId);
  const name = store.name || "Esta tienda";
  const waiting = await listQueuedChanges(storeId);
  const forget = () => forgetStoreOnDevice(storeId);
  if (!waiting.length) {
    showNotification(`${name} fue eliminada desde otro dispositivo.`, "error");
    await forget();
    return;
  }
  setConfirmDialog({
    title: "Tienda eliminada",
    msg: `${name} fue eliminada desde otro dispositivo. En este dispositivo quedan ventas o cambios que no alcanzaron a subir a la nube (${waiting.length}), y solo pueden subir si se restaura la tienda.`,
    confirmText: "Borrarlos de aquí",
    cancelText: "Conservarlos",
    action: forget,
  });
}
