import { updateDoc } from "firebase/firestore";
import { type BusinessCapabilities, buildBusinessProfilePatch } from "../../admin/businessProfile/businessCapabilities";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { cacheStoreSnapshot } from "../../local-first/storeSnapshots";
import { showNotification } from "../services/notices";
import { mergeRowsIntoState, useCollections } from "../state/collections";
import { useSession } from "../state/session";
import { getActiveStore } from "../state/storeViews";

interface BusinessProfile {
  businessType: string;
  capabilities: BusinessCapabilities;
}

/** Fits the store to its kind of business. */
export async function applyBusinessProfile({ businessType, capabilities }: BusinessProfile): Promise<void> {
  const store = getActiveStore(useSession.getState(), useCollections.getState());
  if (!store) return;
  try {
    const patch = {
      ...buildBusinessProfilePatch({ businessType, capabilities, store }),
      updatedAt: new Date().toISOString(),
    };
    await awaitCloudWrite(() => updateDoc(accountDoc("stores", store.id), patch));
    mergeRowsIntoState("stores", [{ ...patch, id: store.id }]);
    void cacheStoreSnapshot(store.id, { ...store, ...patch }).catch(() => {});
    showNotification("Quorvi preparó la experiencia para tu negocio.");
  } catch (error) {
    const fallback = "No pudimos preparar tu negocio. Revisa la conexión e intenta nuevamente.";
    showNotification((error instanceof Error && error.message) || fallback, "error");
  }
}
