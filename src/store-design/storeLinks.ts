import { type Fields, toFields } from "../core/rules/cloudValues";
import { hostingDomain, productAddress } from "../core/settings/deploymentSettings";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "./pilotStores";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "./storeConfig";

/** Of a store's record, or of its published catalog, which has it among the settings. */
export function readPremiumStoreConfig(store: Fields): PremiumStoreConfig {
  return normalizePremiumStoreConfig(toFields(store.settings).premiumStoreConfig ?? store.premiumStoreConfig, store);
}

/** Whether visitors find an online store there. */
export function isPremiumStoreLive(store: Fields): boolean {
  const premiumStoreConfig = readPremiumStoreConfig(store);
  const { enabled, published, noindex } = premiumStoreConfig;
  return enabled && published && !noindex && isPremiumStorePilotStore({ ...store, premiumStoreConfig });
}

export function buildPremiumStoreUrl(origin: string, slug: unknown): string {
  return new URL(`/tienda/${normalizeStoreSlug(slug)}`, origin || `https://${hostingDomain}`).href;
}

/** The one address among several by which search engines and shared links know the online store. */
export function getPremiumStoreCanonicalUrl(store: Fields): string {
  const { domain, seo, slug } = readPremiumStoreConfig(store);
  if (domain.verified) return `https://${domain.requestedDomain}/`;
  return seo.canonicalUrl || buildPremiumStoreUrl(productAddress, slug);
}
