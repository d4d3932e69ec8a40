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
 * The public data of an online store, without its designed pages, which are only read where they are drawn or
 * published. Every field is copied by name, so that nothing else from the stored record or the store gets in here.
 */
export type PremiumStoreProfile = ReturnType<typeof readPremiumStoreProfile>;

/** Normalizes the profile field by field. Valid values stay as they are. */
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
    /** Search engines are kept away until this is turned off. */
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
    /** Keeps the position of this field: published catalogs are compared as texts, in which the order counts. */
    builder: null,
    publicOrdering: readOrdering(toFields(config.publicOrdering)),
  };
}

/** Returns what is published with the catalog of a store without designed pages. */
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

/** The configuration of an online store in the published catalog. */
export type PublicPremiumStoreConfig = Omit<PremiumStoreProfile, "builder"> & {
  /** The designed pages as published. They still have to be normalized before they are drawn. */
  builder: PublicPremiumBuilder | null;
  /** Missing when the store has no designed pages. */
  builderPublicRoutes?: PremiumStorePublicRoutes;
};

/**
 * Reads the configuration for the catalog's own page. Its designed pages are passed on unchanged, so that this page
 * doesn't have to load the code that reads them.
 */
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
