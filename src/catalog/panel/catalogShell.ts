import type { StoreRecord } from "../../core/rules/accountRecords";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import type { ShowNotification } from "../../ui/feedback/notification";

interface Republished {
  published?: boolean;
  reason?: string;
  /** Some that couldn't be sent: buyers see the catalog without them. */
  lacksPhotos?: boolean;
}

/** What the shell does for whoever changes what buyers see. */
export interface CatalogShell {
  /** The open one. */
  getStore: () => StoreRecord | null;
  canReachCloud: () => boolean;
  /** At once on this device, and for the others as soon as there is a network: over what they changed since `before`. */
  saveStoreSettings: (settings: object, place: { storeId: string; before?: object }) => Promise<void>;
  /** For a person who asks for it, and is told what came of it. */
  publishStoreCatalog: () => Promise<void>;
  /**
   * The open store's catalog, as all its devices have left it. The patch is saved together with it. Rejects when it couldn't
   * be published.
   */
  republishStoreCatalog: (patch?: Partial<StoreRecord>) => Promise<Republished>;
  /** Buyers find the catalog paused, or open, as the store's record says. Nothing else of it changes. */
  republishCatalogPause: (storeId: string) => Promise<Republished>;
  showNotification: ShowNotification;
  setConfirmDialog: (request: ConfirmRequest) => void;
}

/** What was saved in the store. False where buyers don't see it yet: then the catalog is behind, and its page says so. */
export async function showToBuyers(storeId: string, shell: CatalogShell): Promise<boolean> {
  // Somebody may have gone on to another store meanwhile.
  if (!shell.canReachCloud() || shell.getStore()?.id !== storeId) return false;
  try {
    return (await shell.republishStoreCatalog()).published === true;
  } catch {
    return false;
  }
}
