import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";

/** The props of the designer, which the settings open over the whole page. */
export interface PremiumStoreBuilderProps {
  /** The catalog as buyers would see it if it were published now. */
  catalog: StorefrontCatalog;
  /** The store, including unsaved changes in the settings' form. */
  store: StoreRecord;
  /** The design that the owner continues with. */
  premiumStoreConfig: PremiumStoreConfig;
  /** The address of the store's public page; empty when it has none. */
  previewUrl: string;
  /**
   * Puts the design back into the settings' form, which still has to be saved. Returns false when the store has no room
   * for it: then the owner is told, and can go on designing.
   */
  onSave: (config: PremiumStoreConfig) => boolean;
  onClose: () => void;
  onOpenQuorviMenu: () => void;
  /** Missing where support can't be reached from here. */
  onOpenSupport?: () => void;
}
