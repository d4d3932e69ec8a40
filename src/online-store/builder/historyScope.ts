import type { PremiumStoreBuilderProps } from "./builderProps";
import type { PremiumHistoryScope } from "./drafts/keptDesigns";

/** Returns what identifies the store, since each store on the device has restore points of its own. */
export const getHistoryScope = ({
  store,
  catalog,
  premiumStoreConfig,
}: Pick<PremiumStoreBuilderProps, "store" | "catalog" | "premiumStoreConfig">): PremiumHistoryScope => ({
  storeId: store.id,
  catalogId: catalog.id,
  slug: premiumStoreConfig.slug || catalog.slug,
  storeName: store.name,
});
