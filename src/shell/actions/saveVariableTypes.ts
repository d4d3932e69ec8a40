import { arrayUnion, updateDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { asArray } from "../../core/rules/text";
import { touchLocalSyncMarkers } from "../services/localSyncMarkers";
import { isCloudSessionReady } from "../state/cloudSession";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { updateStoreInState } from "./record";

/**
 * Adds kinds of variants to those that the store's products come in: sizes, colours. Those that others have added meanwhile
 * stay. False while nobody is signed in to the cloud; rejects when it didn't take them.
 */
export async function saveVariableTypes(types: readonly string[]): Promise<boolean> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId || !isCloudSessionReady()) return false;
  const added = types.map((type) => type.trim()).filter(Boolean);
  if (added.length === 0) return true;
  const updatedAt = new Date().toISOString();
  const change = { variableTypes: arrayUnion(...added), updatedAt };
  await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), change));
  updateStoreInState(storeId, (store) => ({
    ...store,
    variableTypes: [...new Set([...asArray(store.variableTypes), ...added])],
    updatedAt,
  }));
  void touchLocalSyncMarkers(["settings"], { storeId, reason: "inventory-variable-types" });
  return true;
}
