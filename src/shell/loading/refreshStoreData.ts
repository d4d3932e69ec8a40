import { getCollectionRemovalLabel, type SyncedCollection } from "../../core/backend/collectionSettings";
import { refreshStores } from "../actions/accountStores";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";
import { updateSyncStatus, useSyncStatus } from "../state/syncStatus";
import { withSettledOutbox } from "../sync/outboxSync";
import { refreshCollections } from "./refreshCollections";
import { loadProfiles } from "./teamProfiles";

const REFRESHED: readonly SyncedCollection[] = [
  "inventory",
  "customers",
  "orders",
  "sales",
  "finances",
  "layaways",
  "saved_carts",
  "suppliers",
];

/** "partial" where something is still to be read, and "running" where somebody else has begun it. */
export type DataRefresh = "success" | "partial" | "running";

/**
 * Brings all that the device holds of the open store up to date, for a person who asks for it. What waits here goes up
 * first, and what can't stays as it is.
 */
export async function refreshStoreDataFromCloud(): Promise<DataRefresh> {
  if (useSyncStatus.getState().refreshStep !== null) return "running";
  const storeId = getActiveStoreId(useSession.getState());
  const tell = (refreshStep: string | null) => updateSyncStatus({ refreshStep });
  try {
    tell("subiendo pendientes locales");
    await withSettledOutbox(storeId, async () => {}).catch(() => {});
    tell("tienda y permisos");
    await refreshStores();
    let isComplete = await loadProfiles(storeId);
    for (const name of REFRESHED) {
      tell(getCollectionRemovalLabel(name) ?? "");
      isComplete = (await refreshCollections(storeId, [name])) && isComplete;
    }
    return isComplete ? "success" : "partial";
  } finally {
    tell(null);
  }
}
