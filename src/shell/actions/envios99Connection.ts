import { describeEnvios99Connection } from "../../shipping/account/envios99Connection";
import { updateStoreInState } from "./record";

/**
 * What a store's record says of its account at 99Envios. The cloud writes it when the account is connected or forgotten;
 * this device knows at once.
 */
export function setEnvios99Connection(storeId: string, { isConnected = false, emailMasked = "" }): void {
  updateStoreInState(storeId, (store) => ({
    ...store,
    shipping99Connection: {
      ...(store.shipping99Connection as object | undefined),
      ...describeEnvios99Connection(isConnected, emailMasked),
      // Earlier versions kept them in the record.
      encryptedCredentials: "",
      tokenCache: "",
    },
  }));
}
