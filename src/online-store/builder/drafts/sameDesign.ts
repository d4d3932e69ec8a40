import { hasSameContent } from "../../../core/rules/fingerprint";
import { dropUnlistedPremiumSections } from "../../../store-design/editing/sections";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/** Compares everything that is saved. Which page and screen the owner has open is no part of it. */
export const isSameDraft = (one: PremiumStoreConfig, other: PremiumStoreConfig): boolean =>
  one === other || hasSameContent(omitView(one), omitView(other));

const omitView = ({ builder, ...draft }: PremiumStoreConfig) => ({
  ...draft,
  builder: builder && { ...builder, activePageId: "", deviceMode: "" },
});

/** Compares what visitors would see. Whether it is published makes no difference. */
export const isSameDesign = (one: PremiumStoreConfig, other: PremiumStoreConfig): boolean =>
  hasSameContent(readDesign(one), readDesign(other));

/** Returns the look and the contents of the pages, without the page or screen that the owner had open. */
const readDesign = ({ brand, hero, sections, seo, builder }: PremiumStoreConfig) => [
  ...[brand, hero, sections, seo],
  builder && { ...dropUnlistedPremiumSections(builder), publish: null, activePageId: "", deviceMode: "" },
];
