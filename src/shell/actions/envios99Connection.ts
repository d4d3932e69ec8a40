import { describeEnvios99Connection } from "../../shipping/account/envios99Connection";
import { updateStoreInState } from "./record";

/** Shows at once whether the store's account at 99Envios is connected. The cloud writes it into the store's record. */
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
