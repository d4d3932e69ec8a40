import { showNotification } from "../services/notices";
import { isValidatedInvitedDevice } from "../state/cloudSession";
import { useOpenStore } from "../state/openStore";
import { useSyncCenter } from "../state/syncCenter";

/**
 * Everything that this device holds and the cloud hasn't confirmed. Whoever may not manage that sees what their profile left
 * on the device that the store let in.
 */
export function openSyncCenter(): void {
  if (mayManageSync()) useSyncCenter.setState({ isCenterOpen: true });
  else if (isValidatedInvitedDevice()) openOwnPending();
  else tellWhoMay("Tu perfil no tiene permiso para gestionar la sincronizacion local.");
}

/** Opens the list of what was voided without a connection. */
export function openReversalsPanel(): void {
  if (!mayManageSync()) {
    tellWhoMay("Tu perfil no tiene permiso para gestionar pendientes locales.");
    return;
  }
  useSyncCenter.setState({ isReversalsPanelOpen: true });
}

/** Opens the list of unsent changes, for somebody who has read that something isn't being sent. */
export function openPendingSyncReview(): void {
  if (isValidatedInvitedDevice()) openOwnPending();
  else openSyncCenter();
}

const tellWhoMay = (refusal: string) => showNotification(`${refusal} Pídeselo a un administrador.`, "error");

const openOwnPending = () => useSyncCenter.setState({ isPendingReviewOpen: true });

/** Whether anything opens for whoever wants to see what waits. */
export const mayOpenPending = () => mayManageSync() || isValidatedInvitedDevice();

export function mayManageSync(): boolean {
  return useOpenStore.getState().flags.canManageStoreSettings;
}
