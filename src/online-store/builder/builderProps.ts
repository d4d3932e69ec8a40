import type { StorefrontCatalog } from "../../catalog/snapshot/storefrontCatalog";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { PremiumStoreConfig } from "../../store-design/storeConfig";

/** The designer of an online store, as the settings open it over the whole page. */
export interface PremiumStoreBuilderProps {
  /** As buyers would read it were it published now. */
  catalog: StorefrontCatalog;
  /** With what the settings' form has changed in it. */
  store: StoreRecord;
  /** Where the owner goes on. */
  premiumStoreConfig: PremiumStoreConfig;
  /** Of the store's public page; empty for one that has none. */
  previewUrl: string;
  /**
   * Takes the design back into the settings' form, which is still to be saved. False where the store has no room for it: the
   * owner is told, and goes on designing.
   */
  onSave: (config: PremiumStoreConfig) => boolean;
  onClose: () => void;
  onOpenQuorviMenu: () => void;
  /** Missing where support can't be reached from here. */
  onOpenSupport?: () => void;
}
