import { type Fields, toFields } from "../core/rules/cloudValues";
import { isOpenedPremiumStore, readPublicDesign } from "../core/rules/publicDesign";
import { firstText } from "../core/rules/text";
import { rememberPerRecord } from "../core/runtime/rememberPerRecord";
import { productAddress } from "../core/settings/deploymentSettings";
import { isCompositeCatalogId, normalizeStoreSlug } from "../core/settings/storeAddresses";
import { isPremiumStorePilotStore } from "./pilotStores";
import { type PremiumStoreProfile, readPremiumStoreProfile } from "./storeProfile";

/**
 * Returns the profile that buyers see. The store can be its record or its published catalog, which has the
 * configuration among its settings.
 */
export const getPremiumStoreProfile = rememberPerRecord((store: Fields): PremiumStoreProfile => {
  const config = toFields(store.settings).premiumStoreConfig ?? store.premiumStoreConfig;
  return readPremiumStoreProfile(readPublicDesign(toFields(config)), store);
});

/** Returns whether visitors find an online store at its address. */
export function isPremiumStoreLive(store: Fields): boolean {
  const premiumStoreConfig = getPremiumStoreProfile(store);
  return isOpenedPremiumStore(premiumStoreConfig) && isPremiumStorePilotStore({ ...store, premiumStoreConfig });
}

/**
 * Returns the store's name in its address. The name that was given to this store alone is preferred, since two stores
 * can have the same name.
 */
export function getPremiumStoreSlug(store: Fields, { slug }: { slug: string } = getPremiumStoreProfile(store)): string {
  const name = firstText(store.publicSlug, store.catalogPublicSlug, slug);
  return isCompositeCatalogId(name) ? name : normalizeStoreSlug(name);
}

export function buildPremiumStoreUrl(slug: string): string {
  return new URL(`/tienda/${encodeURIComponent(slug)}`, productAddress).href;
}

/** Returns the address of a product. The token identifies it in the catalog. */
export function buildPremiumStoreProductUrl(storeUrl: string, token: string): string {
  const address = new URL(storeUrl, productAddress);
  address.searchParams.delete("product");
  address.searchParams.set("producto", token);
  address.hash = "";
  return address.href;
}

/** Returns the main address of the online store, for search engines and shared links. */
export function getPremiumStoreCanonicalUrl(store: Fields): string {
  const { domain, seo } = getPremiumStoreProfile(store);
  if (domain.verified) return `https://${domain.requestedDomain}/`;
  return seo.canonicalUrl || buildPremiumStoreUrl(getPremiumStoreSlug(store));
}

/** Lists the posts that the store shows on its pages. */
export function listPremiumStoreSocialLinks({ social }: Pick<PremiumStoreProfile, "social">) {
  const list = (network: string, urls: readonly string[]) => urls.map((url) => ({ network, url }));
  return [
    ...(social.showTikTok ? list("TikTok", social.tiktokUrls) : []),
    ...(social.showInstagram ? list("Instagram", social.instagramUrls) : []),
  ];
}
