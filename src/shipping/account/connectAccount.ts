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

/** Remembers on this device that somebody has decided whether to connect the store's account. */
export function markConnectionAnswered(storeId: string): void {
  writeStored(getAnswerKey(storeId), "1");
}

export function forgetConnectionAnswer(storeId: string): void {
  removeStored(getAnswerKey(storeId));
}

/**
 * Connects the account. The password is only sent to the cloud, which signs in with it. Rejects with a text for the
 * person.
 */
export async function connectEnvios99Account(shell: AccountShell, email: string, password: string): Promise<void> {
  const { activeStoreId: storeId, shippingOwnerUid: ownerUid } = shell.settings;
  if (!storeId) throw new Error("Selecciona una tienda antes de conectar 99Envios.");
  // The client is loaded here, because sales work without a connection and shouldn't load it.
  const { shippingCenterClient } = await import("../../core/backend/backendClients");
  const answer = await shippingCenterClient.connectAccount({ storeId, ownerUid, email, password });
  const emailMasked = toText(toFields(answer).emailMasked);
  markConnectionAnswered(storeId);
  shell.actions.onEnvios99AccountConnected(storeId, emailMasked);
  shell.actions.showNotification(`Cuenta 99Envios conectada: ${emailMasked || "conexion segura"}.`);
}
