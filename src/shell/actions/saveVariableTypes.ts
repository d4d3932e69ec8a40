import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { updateStoreInState } from "./record";

/**
 * The kinds of variants that the store's products come in: sizes, colours. False while nobody is signed in to the cloud;
 * rejects when it didn't take them.
 */
export async function saveVariableTypes(types: readonly string[]): Promise<boolean> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId || !isCloudSessionReady()) return false;
  const distinct = new Set(types.map((type) => type.trim()).filter(Boolean));
  const change = {
    variableTypes: [...distinct].sort((a, b) => a.localeCompare(b)),
    updatedAt: new Date().toISOString(),
  };
  await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), change));
  updateStoreInState(storeId, (store) => ({ ...store, ...change }));
  void touchLocalSyncMarkers(["settings"], { storeId, reason: "inventory-variable-types" });
  return true;
}
