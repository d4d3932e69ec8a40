import { hasSameContent } from "../../../core/rules/fingerprint";
import { dropUnlistedPremiumSections } from "../../../store-design/editing/sections";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

export const isSameDesign = (one: PremiumStoreConfig, other: PremiumStoreConfig): boolean =>
  hasSameContent(readDesign(one), readDesign(other));

/** What stands on its pages and how it looks, wherever its owner was at the time. */
const readDesign = ({ brand, hero, sections, seo, builder }: PremiumStoreConfig) => [
  ...[brand, hero, sections, seo],
  builder && { ...dropUnlistedPremiumSections(builder), publish: null, activePageId: "", deviceMode: "" },
];
