import { type Fields, toFields } from "../core/rules/cloudValues";
import { firstText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { hostingDomain, productAddress } from "../core/settings/deploymentSettings";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "./pilotStores";
import { type PremiumStoreProfile, readPremiumStoreProfile } from "./storeProfile";

/** Of a store's record, or of its published catalog, which has it among the settings. */
export const getPremiumStoreProfile = rememberPerRecord(
  (store: Fields): PremiumStoreProfile =>
    readPremiumStoreProfile(toFields(store.settings).premiumStoreConfig ?? store.premiumStoreConfig, store),
);

/** Whether visitors find an online store there. */
export function isPremiumStoreLive(store: Fields): boolean {
  const premiumStoreConfig = getPremiumStoreProfile(store);
  const { enabled, published, noindex } = premiumStoreConfig;
  return enabled && published && !noindex && isPremiumStorePilotStore({ ...store, premiumStoreConfig });
}

/** The name that was given to this store alone comes first: two stores can be called the same. */
export function getPremiumStoreSlug(store: Fields, { slug } = getPremiumStoreProfile(store)): string {
  return normalizeStoreSlug(firstText(store.publicSlug, store.catalogPublicSlug, slug));
}

export function buildPremiumStoreUrl(origin: string, slug: unknown): string {
  return new URL(`/tienda/${normalizeStoreSlug(slug)}`, origin || `https://${hostingDomain}`).href;
}

/** The one address among several by which search engines and shared links know the online store. */
export function getPremiumStoreCanonicalUrl(store: Fields): string {
  const { domain, seo } = getPremiumStoreProfile(store);
  if (domain.verified) return `https://${domain.requestedDomain}/`;
  return seo.canonicalUrl || buildPremiumStoreUrl(productAddress, getPremiumStoreSlug(store));
}
