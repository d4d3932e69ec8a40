/*
 * Takes the active store's 99Envios account away on the server first, and only then updates the
 * rest of the app, so a failed call leaves the app's picture of the connection unchanged.
 */
import { shippingCenterClient } from "../../core/backend/backendClients";
import { withTimeout } from "../../core/runtime/timeLimits";
import { forgetConnectionAnswer } from "./connectAccount";

interface AccountShell {
  settings: { activeStoreId: string; shippingOwnerUid: string };
  actions: {
    showNotification: (text: string, type?: "error") => void;
    onEnvios99AccountDisconnected: (storeId: string) => void;
  };
}

const ANSWER_LIMIT_MS = 20_000;

/** Makes Quorvi forget the account's password. The account itself remains. */
export async function disconnectEnvios99Account({ settings, actions }: AccountShell): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = settings;
  if (!storeId) {
    actions.showNotification("Selecciona una tienda antes de eliminar la cuenta 99Envios.", "error");
    return;
  }
  try {
    // When this rejects, the lines below are skipped and the store still counts as connected here.
    await withTimeout(shippingCenterClient.disconnectAccount({ storeId, ownerUid }), ANSWER_LIMIT_MS);
    actions.onEnvios99AccountDisconnected(storeId);
    forgetConnectionAnswer(storeId);
    actions.showNotification("Cuenta 99Envios eliminada. Quorvi pedira vincularla nuevamente cuando la necesites.");
  } catch (error) {
    // This is false for a thrown value that isn't an `Error`, and empty for an `Error` without
    // text. Both lead to the general sentence below.
    const message = error instanceof Error && error.message;
    actions.showNotification(message || "No se pudo eliminar la cuenta 99Envios.", "error");
  }
}
