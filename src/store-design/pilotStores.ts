import { type Fields, toFields } from "../core/rules/cloudValues";
import { slugifyStoreName } from "../core/rules/codes";
import { premiumStorePilotSlugs } from "../core/settings/deploymentSettings";

/** Online stores are tried out by a few shops first. */
export function isPremiumStorePilotStore(store: Fields): boolean {
  const { slug } = toFields(store.premiumStoreConfig);
  const names = [store.publicSlug, store.catalogPublicSlug, slug, store.name, store.storeName];
  return names.some((name) => premiumStorePilotSlugs.includes(slugifyStoreName(name)));
}
