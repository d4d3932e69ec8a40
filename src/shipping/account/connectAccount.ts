import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { removeStored, writeStored } from "../../core/runtime/deviceStorage";
import type { ShowNotification } from "../../ui/feedback/notification";
import { getShippingKey } from "../shippingKey";

interface AccountShell {
  settings: { activeStoreId: string; shippingOwnerUid: string };
  actions: {
    showNotification: ShowNotification;
    onEnvios99AccountConnected: (storeId: string, emailMasked: string) => void;
  };
}

const getAnswerKey = (storeId: string) => getShippingKey("onboarding-seen", storeId);

/** Somebody has answered, for this store and on this device, whether its account is to be connected. */
export function markConnectionAnswered(storeId: string): void {
  writeStored(getAnswerKey(storeId), "1");
}

export function forgetConnectionAnswer(storeId: string): void {
  removeStored(getAnswerKey(storeId));
}

/** The password goes to the cloud, which signs in with it, and nowhere else. It rejects with what the person should read. */
export async function connectEnvios99Account(shell: AccountShell, email: string, password: string): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = shell.settings;
  if (!storeId) throw new Error("Selecciona una tienda antes de conectar 99Envios.");
  // Selling itself needs no connection, and loads nothing that makes one.
  const { shippingCenterClient } = await import("../../core/backend/backendClients");
  const answer = await shippingCenterClient.connectAccount({ storeId, ownerUid, email, password });
  const emailMasked = toText(toFields(answer).emailMasked);
  markConnectionAnswered(storeId);
  shell.actions.onEnvios99AccountConnected(storeId, emailMasked);
  shell.actions.showNotification(`Cuenta 99Envios conectada: ${emailMasked || "conexion segura"}.`);
}
