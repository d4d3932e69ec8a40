import { hasSameContent } from "../../../core/rules/fingerprint";
import { dropUnlistedPremiumSections } from "../../../store-design/editing/sections";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

export const isSameDesign = (one: PremiumStoreConfig, other: PremiumStoreConfig): boolean =>
  hasSameContent(readDesign(one), readDesign(other));

/** Returns the look and the contents of the pages, without the page or screen that the owner had open. */
const readDesign = ({ brand, hero, sections, seo, builder }: PremiumStoreConfig) => [
  ...[brand, hero, sections, seo],
  builder && { ...dropUnlistedPremiumSections(builder), publish: null, activePageId: "", deviceMode: "" },
];
