import { updateDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { cacheStoreSnapshot } from "../../local-first/storeSnapshots";
import { type BusinessCapabilities, buildBusinessProfilePatch } from "./businessCapabilities";

interface BusinessProfile {
  businessType: string;
  capabilities: BusinessCapabilities;
}

/** What the shell provides. */
interface BusinessProfileShell {
  /** Returns the open store. */
  getStore(): StoreRecord | null;
  onStoreChanged(storeId: string, patch: Partial<StoreRecord>): void;
  showNotification(text: string, type?: "error"): void;
}

export function createBusinessProfileActions({ getStore, onStoreChanged, showNotification }: BusinessProfileShell) {
  let isApplying = false;

  /** Adapts the store to its kind of business. */
  async function applyBusinessProfile({ businessType, capabilities }: BusinessProfile): Promise<void> {
    const store = getStore();
    if (!store || isApplying) return;
    isApplying = true;
    try {
      const patch = {
        ...buildBusinessProfilePatch({ businessType, capabilities, store }),
        updatedAt: new Date().toISOString(),
      };
      await awaitCloudWrite(() => updateDoc(accountDoc("stores", store.id), patch));
      onStoreChanged(store.id, patch);
      void cacheStoreSnapshot(store.id, { ...store, ...patch }).catch(() => {});
      showNotification("Quorvi preparó la experiencia para tu negocio.");
    } catch (error) {
      const fallback = "No pudimos preparar tu negocio. Revisa la conexión e intenta nuevamente.";
      showNotification((error instanceof Error && error.message) || fallback, "error");
    } finally {
      isApplying = false;
    }
  }

  return { applyBusinessProfile };
}
