import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { updateStoreInState } from "../actions/record";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** How the poster with the catalog's code looks. It can be printed without a network too: then only the device knows. */
export async function persistCatalogQrSettings(
  settings: object & { updatedAt?: string },
): Promise<{ cloudSynced: boolean }> {
  const storeId = getActiveStoreId(useSession.getState());
  if (!storeId) return { cloudSynced: false };
  const catalogQrSettings = { ...settings, updatedAt: settings.updatedAt || new Date().toISOString() };
  updateStoreInState(storeId, (store) => ({ ...store, catalogQrSettings }));
  try {
    await awaitCloudWrite(() => updateDoc(accountDoc("stores", storeId), { catalogQrSettings }));
    return { cloudSynced: true };
  } catch {
    return { cloudSynced: false };
  }
}
