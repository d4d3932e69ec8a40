import { type Fields, toFields } from "../core/rules/cloudValues";
import { toSafeHttpUrl } from "../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../core/rules/text";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "./pilotStores";
import { readBrand, readHero, readImageAsset } from "./storeBrand";
import { readDomain } from "./storeDomain";
import { pickListed } from "./storedValues";
import { readLocation, readPolicies, readSections, readSocial, readTestimonials } from "./storeSections";

/** How far the review of an online store has come. */
const APPROVAL_STATUSES = [
  "draft",
  "pending_approval",
  "changes_requested",
  "approved",
  "rejected",
  "published",
  "unpublished",
  "manual_review",
] as const;

/**
 * The designed online store that a shop can have besides its catalog. Everything in it was copied by name and is meant for
 * visitors: what else the stored record or the store hold never gets here.
 */
export type PremiumStoreConfig = ReturnType<typeof normalizePremiumStoreConfig>;

/** Repairs what is missing or wrong field by field. What is right already stays as it is. */
export function normalizePremiumStoreConfig(storedConfig: unknown, store: Fields = {}) {
  const config = toFields(storedConfig);
  const brand = toFields(config.brand);
  const hero = toFields(config.hero);
  const sections = toFields(config.sections);
  const social = toFields(config.social);
  const approvalStatus = pickListed(APPROVAL_STATUSES, config.approvalStatus);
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
    /** The pages that a shop designs itself. */
    builder: null,
    publicOrdering: readOrdering(toFields(config.publicOrdering)),
  };
}

/** What is published with the store's catalog. */
export function buildPublicPremiumStoreConfig(storedConfig: unknown, store: Fields = {}): PremiumStoreConfig {
  const config = normalizePremiumStoreConfig(storedConfig, store);
  const isOffered = config.mode === "disabled" && isPremiumStorePilotStore(store);
  return {
    ...config,
    mode: isOffered ? "premium_store_active" : config.mode,
    testimonials: config.testimonials.filter(({ name, text, avatarUrl }) => name || text || avatarUrl),
  };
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
