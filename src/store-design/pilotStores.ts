import { type Fields, toFields } from "../core/rules/cloudValues";
import { slugifyStoreName } from "../core/rules/codes";
import { premiumStorePilotSlugs } from "../core/settings/deploymentSettings";

/** Returns true for the few shops that try out online stores first. */
export function isPremiumStorePilotStore(store: Fields): boolean {
  const { slug } = toFields(store.premiumStoreConfig);
  const names = [store.publicSlug, store.catalogPublicSlug, slug, store.name, store.storeName];
  return names.some((name) => premiumStorePilotSlugs.includes(slugifyStoreName(name)));
}
