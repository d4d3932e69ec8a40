import { type Fields, toFields } from "../core/rules/cloudValues";
import { readPublicDesign } from "../core/rules/publicDesign";
import type { PremiumBuilder } from "./builderDocument";
import { listPremiumPageSections } from "./documentPages";
import { buildPublicPremiumBuilder, hidePremiumPrivateParts } from "./publicBuilder";
import { buildPremiumStorePublicRoutes } from "./publicRoutes";
import { readHero } from "./storeBrand";
import { normalizePremiumStoreConfig } from "./storeConfig";
import { getPremiumStoreSlug } from "./storeLinks";
import {
  buildPublicPremiumStoreProfile,
  isOpenedPremiumStore,
  type PremiumStoreProfile,
  type PublicPremiumStoreConfig,
} from "./storeProfile";

/** What visitors may read of an online store. Its designed pages are nobody's business before it opens. */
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

/** The profile repeats the first page's cover, also one that visitors don't see. */
const hideCover = ({ brand }: PremiumStoreProfile) => ({
  brand: { ...brand, coverAsset: null, coverImageUrl: "" },
  hero: readHero({}, brand),
});
