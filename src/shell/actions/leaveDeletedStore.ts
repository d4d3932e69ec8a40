/*
 * Moves the device out of a store that was deleted elsewhere, then decides what becomes of its
 * local records. They are purged at once if nothing waits to be sent; otherwise a person is asked
 * first.
 */
import { isStoreInUse } from "../../core/rules/storeStatus";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { purgeCachedStoreScopedRecords } from "../../local-first/recordCache";
import { isStoreClosed } from "../account/closedStores";
import { setConfirmDialog, showNotification } from "../services/notices";
import { useCollections } from "../state/collections";
import { onStoreDeleted } from "./store";

/** Somebody has deleted the open store on another device. Nobody was asked there about what waits on this one. */
export async function leaveDeletedStore(storeId: string): Promise<void> {
  const { stores } = useCollections.getState();
  const store = stores.find(({ id }) => id === storeId);
  // Also ends a repeated call, once the store is no longer in the list.
  if (!store || isStoreClosed(storeId)) return;
  const others = stores.filter(({ id }) => id !== storeId);
  // Prefers a store in use, then takes the first one left. With none left, an empty id is passed
  // on.
  const next = others.find(isStoreInUse) ?? others[0];
  onStoreDeleted(next?.id ?? "", storeId);
  const name = store.name || "Esta tienda";
  const waiting = await listQueuedChanges(storeId);
  // Not run yet: in the dialog's case it happens only on confirmation, and refusing keeps the
  // records.
  const forget = () => purgeCachedStoreScopedRecords(storeId);
  if (!waiting.length) {
    showNotification(`${name} fue eliminada desde otro dispositivo.`, "error");
    await forget();
    return;
  }
  setConfirmDialog({
    title: "Tienda eliminada",
    msg: `${name} fue eliminada desde otro dispositivo. Aquí quedan ${waiting.length} ventas o cambios que no alcanzaron a subir a la nube, y ya no pueden subir.`,
    confirmText: "Borrarlos de aquí",
    cancelText: "Conservarlos",
    action: forget,
  });
}
