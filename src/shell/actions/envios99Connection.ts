import { updateStoreInState } from "./record";

/**
 * What a store's record says of its account at 99Envios. The cloud writes it when the account is connected or forgotten;
 * this device knows at once.
 */
export function setEnvios99Connection(storeId: string, { isConnected = false, emailMasked = "" }): void {
  const status = isConnected ? "connected" : "disconnected";
  updateStoreInState(storeId, (store) => ({
    ...store,
    shipping99Connection: {
      ...(store.shipping99Connection as object | undefined),
      ...{ provider: "99envios", providerLabel: "99Envios", emailMasked },
      ...{ connected: isConnected, accountConnected: isConnected, credentialsConfigured: isConnected },
      ...{ status, credentialStatus: status, connectionStatus: status, accountStatus: status },
      // Earlier versions kept them in the record.
      ...{ encryptedCredentials: "", tokenCache: "" },
    },
  }));
}
