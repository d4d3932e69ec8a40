import { type Fields, toFields } from "../core/rules/cloudValues";
import { readPublicDesign } from "../core/rules/publicDesign";
import { toSafeHttpUrl } from "../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../core/rules/text";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "./pilotStores";
import type { PublicPremiumBuilder } from "./publicBuilder";
import type { PremiumStorePublicRoutes } from "./publicRoutes";
import { readBrand, readHero, readImageAsset } from "./storeBrand";
import { readDomain } from "./storeDomain";
import { pickListed } from "./storedValues";
import { premiumStoreApprovalStatuses } from "./storeReview";
import { readLocation, readPolicies, readSections, readSocial, readTestimonials } from "./storeSections";

/**
 * What an online store says of itself to visitors and search engines: all but its designed pages, which only the page that
 * draws them and the publication read. Everything in it was copied by name: what else the stored record or the store hold
 * never gets here.
 */
export type PremiumStoreProfile = ReturnType<typeof readPremiumStoreProfile>;

/** Repairs what is missing or wrong field by field. What is right already stays as it is. */
export function readPremiumStoreProfile(stored: unknown, store: Fields = {}) {
  const config = toFields(stored);
  const brand = toFields(config.brand);
  const hero = toFields(config.hero);
  const sections = toFields(config.sections);
  const social = toFields(config.social);
  const approvalStatus = pickListed(premiumStoreApprovalStatuses, config.approvalStatus);
  return {
    enabled: Boolean(config.enabled),
    mode: firstText(config.mode, "disabled"),
    status: firstText(config.status, "draft"),
    approved: approvalStatus === "approved" || config.approved === true,
    approvalStatus,
    published: Boolean(config.published),
    /** Search engines keep away until somebody lets them in. */
    noindex: config.noindex !== false,
    slug: normalizeStoreSlug(firstText(config.slug, store.name, store.storeName)),
    brand: readBrand(brand, hero, store),
    hero: readHero(hero, brand),
    sections: readSections(sections, social),
    testimonials: readTestimonials(config.testimonials),
    policies: readPolicies(toFields(config.policies ?? sections.policiesConfig)),
    location: readLocation(toFields(config.location ?? sections.locationConfig), store),
    social: readSocial(social),
    seo: readSeo(toFields(config.seo)),
    domain: readDomain(toFields(config.domain)),
    /** Holds their place: published catalogs are compared by their text, in which the order counts. */
    builder: null,
    publicOrdering: readOrdering(toFields(config.publicOrdering)),
  };
}

/** Whether its owner has opened the online store, and Quorvi's people let it. */
export const isOpenedPremiumStore = ({ enabled, published, noindex }: PremiumStoreProfile): boolean =>
  enabled && published && !noindex;

/** What is published with the catalog of a store that has designed no pages. */
export function buildPublicPremiumStoreProfile(stored: unknown, store: Fields = {}): PremiumStoreProfile {
  const profile = readPremiumStoreProfile(readPublicDesign(toFields(stored)), store);
  const isOffered = profile.mode === "disabled" && isPremiumStorePilotStore(store);
  return {
    ...profile,
    mode: isOffered ? "premium_store_active" : profile.mode,
    testimonials: profile.testimonials.filter(
      ({ visible, name, text, avatarUrl }) => visible && (name || text || avatarUrl),
    ),
  };
}

/** An online store as it stands in the published catalog. */
export type PublicPremiumStoreConfig = Omit<PremiumStoreProfile, "builder"> & {
  /** The designed pages, to be read by whoever draws them. */
  builder: PublicPremiumBuilder | null;
  /** Missing in a store without designed pages. */
  builderPublicRoutes?: PremiumStorePublicRoutes;
};

/** The catalog's own page carries nothing that reads designed pages: it hands them on as they were published. */
export function readPublishedPremiumStoreConfig(published: unknown, store: Fields = {}): PublicPremiumStoreConfig {
  const profile = buildPublicPremiumStoreProfile(published, store);
  const { builder, builderPublicRoutes } = toFields(published) as Partial<PublicPremiumStoreConfig>;
  return builder ? { ...profile, builder, builderPublicRoutes } : profile;
}

function readSeo(seo: Fields) {
  const ogImageAsset = readImageAsset(seo.ogImageAsset);
  return {
    title: sanitizePlainText(seo.title, 140),
    description: sanitizePlainText(seo.description, 220),
    ogImage: ogImageAsset?.url ?? toSafeHttpUrl(seo.ogImage),
    ogImageAsset,
    keywords: asArray(seo.keywords)
      .map((keyword) => sanitizePlainText(keyword, 40))
      .filter(Boolean)
      .slice(0, 12),
    canonicalUrl: toSafeHttpUrl(seo.canonicalUrl),
    robots: pickListed(["noindex,nofollow", "index,follow"], toText(seo.robots)),
    twitterCard: pickListed(["summary_large_image", "summary"], seo.twitterCard),
    structuredDataEnabled: seo.structuredDataEnabled !== false,
    localBusinessEnabled: seo.localBusinessEnabled !== false,
    productStructuredDataEnabled: seo.productStructuredDataEnabled !== false,
    sitemapEnabled: Boolean(seo.sitemapEnabled),
  };
}

function readOrdering(ordering: Fields) {
  return {
    requireCustomerFormBeforeWhatsApp: ordering.requireCustomerFormBeforeWhatsApp !== false,
    createInternalOrderFromPublicCart: ordering.createInternalOrderFromPublicCart !== false,
    allowWhatsAppCheckout: ordering.allowWhatsAppCheckout !== false,
    allowPickup: ordering.allowPickup !== false,
    allowDelivery: ordering.allowDelivery !== false,
  };
}
