import type { PremiumStoreBuilderProps } from "./builderProps";
import type { PremiumHistoryScope } from "./drafts/keptDesigns";

/** Each store of the device has restore points of its own. */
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
