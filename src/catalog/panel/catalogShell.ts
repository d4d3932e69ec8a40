import type { StoreRecord } from "../../core/rules/accountRecords";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";

interface Republished {
  published?: boolean;
  reason?: string;
  /** True when some photos couldn't be uploaded. Buyers see the catalog without them. */
  lacksPhotos?: boolean;
}

/** The services of the shell for changing what buyers see. */
export interface CatalogShell {
  /** Returns the open store. */
  getStore: () => StoreRecord | null;
  canReachCloud: () => boolean;
  /**
   * Saves settings at once on this device, and on the others when there is a network. `before` holds the previous
   * values, so that only real changes overwrite what others have saved since.
   */
  saveStoreSettings: (settings: object, place: { storeId: string; before?: object }) => Promise<void>;
  /** Publishes the catalog for a person who asked for it, and tells them the result. */
  publishStoreCatalog: () => Promise<void>;
  /**
   * Publishes the open store's catalog with the latest data from all its devices. The patch is saved together with it.
   * Rejects if publishing fails.
   */
  republishStoreCatalog: (patch?: Partial<StoreRecord>) => Promise<Republished>;
  /** Makes the published catalog paused or open, as the store's record says. Nothing else in it changes. */
  republishCatalogPause: (storeId: string) => Promise<Republished>;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/**
 * Publishes what was saved in the store. Returns false if buyers don't see it yet. Then the catalog is outdated, and
 * its page says so.
 */
export async function showToBuyers(storeId: string, shell: CatalogShell): Promise<boolean> {
  // The person may have opened another store meanwhile.
  if (!shell.canReachCloud() || shell.getStore()?.id !== storeId) return false;
  try {
    return (await shell.republishStoreCatalog()).published === true;
  } catch {
    return false;
  }
}
