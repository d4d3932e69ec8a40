/*
 * Reads the parts of a store's stored design: which sections the first page shows and in what
 * order, and what its testimonials, policies, location and social posts contain. Each reader takes
 * loose values and returns a complete object, with limits on texts and lists. Section names are
 * checked against one list, so unknown ones drop out, and the catalog can't be switched off.
 */
import { type Fields, readPosition, toFields } from "../core/rules/cloudValues";
import { toAmount } from "../core/rules/recordAmounts";
import { isSafeHttpUrl, sanitizeImageSource } from "../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../core/rules/text";
import { toPlainLine } from "./storedValues";

/** The sections of the first page, in the order of a new online store. */
const SECTION_ORDER = [
  "hero",
  "categories",
  "featuredProducts",
  "catalog",
  "socialCarousel",
  "testimonials",
  "policies",
  "location",
  "contact",
] as const;

/**
 * Follows the list above, so a new section only has to be added there to be a valid key.
 */
type SectionKey = (typeof SECTION_ORDER)[number];

const MAX_FEATURED_PRODUCTS = 16;
const MAX_TESTIMONIALS = 6;
const MAX_SOCIAL_POSTS = 12;

/**
 * Flags compared with `false` are on until the store switches them off, and those read with
 * `Boolean` are off until it switches them on. The known sections are appended to the stored
 * order, so it is always complete: `contact, hero` becomes `contact, hero, categories,
 * featuredProducts` and so on.
 */
export function readSections(stored: Fields, social: Fields) {
  return {
    hero: stored.hero !== false,
    featuredProducts: stored.featuredProducts !== false,
    catalog: true,
    categories: stored.categories !== false,
    socialCarousel: Boolean(stored.socialCarousel || social.showTikTok || social.showInstagram),
    testimonials: Boolean(stored.testimonials),
    location: Boolean(stored.location),
    policies: Boolean(stored.policies),
    contact: stored.contact !== false,
    enabledSections: listEnabledSections(stored),
    sectionOrder: listSectionKeys([...asArray(stored.sectionOrder), ...SECTION_ORDER]),
    featuredProductIds: listFeaturedProductIds(stored),
  };
}

/**
 * Returns the sections that the store has chosen, or all that it hasn't switched off. The catalog is always included.
 */
function listEnabledSections(sections: Fields): SectionKey[] {
  const chosen = listSectionKeys(asArray(sections.enabledSections));
  // Repetitions keep their first place, so a catalog that was already chosen stays where it is,
  // while `hero` alone becomes `hero, catalog`.
  if (chosen.length > 0) return listSectionKeys([...chosen, "catalog"]);
  return SECTION_ORDER.filter((key) => key === "catalog" || sections[key] !== false);
}

/** Returns the valid keys without repetitions, in the order of the list. */
function listSectionKeys(values: readonly unknown[]): SectionKey[] {
  // Spaces around a key are ignored but capitals count: " hero " is found, "Hero" is not. Unknown
  // keys become undefined and are filtered out after the repetitions.
  const keys = values.map((value) => SECTION_ORDER.find((key) => key === toText(value).trim()));
  return [...new Set(keys)].filter((key) => key !== undefined);
}

/** Lists the ids of the featured products. Older stores keep them under other names, or as whole products. */
function listFeaturedProductIds(sections: Fields): string[] {
  // The first of these that is a list wins, even an empty one; they are never merged. Empty ids
  // are dropped before the cut, so they don't use up any of the 16 places.
  const lists = [sections.featuredProductIds, sections.featuredProductsList, sections.featuredProductsIds];
  return asArray(lists.find(Array.isArray))
    .map((entry) => sanitizePlainText(typeof entry === "object" ? readProductKey(entry) : entry, 160))
    .filter(Boolean)
    .slice(0, MAX_FEATURED_PRODUCTS);
}

/**
 * A product without a usable id is identified by its name.
 */
function readProductKey(product: unknown): string {
  const { id, name } = toFields(product);
  return firstText(id, name);
}

/**
 * The cut comes first, so hidden testimonials also count towards the six. Missing ids come from
 * the place in the list: the second entry becomes `testimonial-2`. Ratings above 5 become 5.
 */
export function readTestimonials(stored: unknown) {
  return asArray(stored)
    .slice(0, MAX_TESTIMONIALS)
    .map(toFields)
    .map((testimonial, index) => ({
      id: sanitizePlainText(testimonial.id, 80) || `testimonial-${index + 1}`,
      name: sanitizePlainText(testimonial.name, 80),
      text: sanitizePlainText(testimonial.text, 420),
      rating: Math.min(5, toAmount(testimonial.rating)),
      avatarUrl: sanitizeImageSource(testimonial.avatarUrl),
      visible: testimonial.visible !== false,
      order: readPosition(testimonial.order, index),
    }));
}

/**
 * The texts may contain HTML, whose tags are replaced by spaces before the limit applies.
 */
export function readPolicies(policies: Fields) {
  return {
    shipping: toPlainLine(policies.shipping, 900),
    returns: toPlainLine(policies.returns, 900),
    payments: toPlainLine(policies.payments, 900),
    privacy: toPlainLine(policies.privacy, 900),
    customNotes: toPlainLine(policies.customNotes, 900),
  };
}

/**
 * Without its own city, the location takes the store's city, then its municipality. A map address
 * that fails the check becomes empty.
 */
export function readLocation(location: Fields, store: Fields) {
  return {
    enabled: Boolean(location.enabled),
    city: sanitizePlainText(firstText(location.city, store.city, store.municipality), 120),
    addressPublic: sanitizePlainText(location.addressPublic, 220),
    mapUrl: isSafeHttpUrl(location.mapUrl) ? toText(location.mapUrl) : "",
    serviceArea: sanitizePlainText(location.serviceArea, 280),
    hours: sanitizePlainText(location.hours, 220),
  };
}

export function readSocial(social: Fields) {
  return {
    showTikTok: Boolean(social.showTikTok),
    showInstagram: Boolean(social.showInstagram),
    tiktokUrls: listPostUrls(social.tiktokUrls),
    instagramUrls: listPostUrls(social.instagramUrls),
    socialPosition: social.socialPosition === "top" ? "top" : "bottom",
  };
}

/**
 * Unusable addresses are removed before the cut, so they don't take the place of good ones among
 * the 12.
 */
function listPostUrls(stored: unknown): string[] {
  return asArray(stored)
    .map((url) => toText(url).trim())
    .filter((url) => isSafeHttpUrl(url))
    .slice(0, MAX_SOCIAL_POSTS);
}
