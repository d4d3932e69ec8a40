import { type Fields, toFields } from "../core/rules/cloudValues";
import { isOpenedPremiumStore, readPublicDesign } from "../core/rules/publicDesign";
import type { PremiumBuilder } from "./builderDocument";
import { listPremiumPageSections } from "./documentPages";
import { buildPublicPremiumBuilder, hidePremiumPrivateParts } from "./publicBuilder";
import { buildPremiumStorePublicRoutes } from "./publicRoutes";
import { readHero } from "./storeBrand";
import { normalizePremiumStoreConfig } from "./storeConfig";
import { getPremiumStoreSlug } from "./storeLinks";
import {
  buildPublicPremiumStoreProfile,
  type PremiumStoreProfile,
  type PublicPremiumStoreConfig,
} from "./storeProfile";

/**
 * Returns the part of a configuration that visitors may read. Its designed pages are only included once the store is
 * open.
 */
export function buildPublicPremiumStoreConfig(stored: unknown, store: Fields = {}): PublicPremiumStoreConfig {
  const profile = buildPublicPremiumStoreProfile(stored, store);
  const { builder } = normalizePremiumStoreConfig(readPublicDesign(toFields(stored)), store);
  if (!builder) return profile;
  if (!isOpenedPremiumStore(profile)) return { ...profile, ...hideCover(profile) };
  const shown = hidePremiumPrivateParts(builder);
  return {
    ...profile,
    ...(!showsCover(shown) && hideCover(profile)),
    builder: buildPublicPremiumBuilder(shown),
    builderPublicRoutes: buildPremiumStorePublicRoutes(shown, getPremiumStoreSlug(store, profile)),
  };
}

const showsCover = (shown: PremiumBuilder) =>
  listPremiumPageSections(shown, "home").some(({ type }) => type === "hero");

/** Removes the cover from the profile, which repeats that of the first page even when visitors can't see it. */
const hideCover = ({ brand }: PremiumStoreProfile) => ({
  brand: { ...brand, coverAsset: null, coverImageUrl: "" },
  hero: readHero({}, brand),
});
