/*
 * Builds the title, description and picture that stand for a whole store, preferring the owner's
 * own texts for search engines and otherwise making them from the store's names.
 */
import type { Fields } from "../core/rules/cloudValues";
import { getStoreThumbnailUrl } from "../core/rules/storeLogo";
import { firstText, sanitizePlainText } from "../core/rules/text";
import { getPremiumStoreProfile } from "./storeLinks";

/** Returns what search engines and shared links show about an online store as a whole. */
export function getPremiumStoreSummary(store: Fields) {
  const { seo, brand } = getPremiumStoreProfile(store);
  const name = sanitizePlainText(firstText(brand.name, store.storeName, store.name, "Tienda"), 80);
  // Unlike the name in the title, this one passes over the brand's name.
  const ownName = sanitizePlainText(firstText(store.storeName, store.name, "Quorvi"), 80);
  return {
    title: seo.title || `${name} | Tienda online`,
    description:
      seo.description || brand.description || `Tienda online de ${ownName} creada con Quorvi Business Manager.`,
    ogImage: getStoreThumbnailUrl(store),
  };
}
