import { toFields } from "../core/rules/cloudValues";
import { isOnlineStorePath, parseStoreSubdomainHost } from "../core/settings/storeAddresses";
import { isPremiumStoreLive } from "../store-design/storeLinks";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";

/**
 * Whether the address shows the store's designed pages. Its own host has them as soon as they are open; other addresses of
 * the catalog stay the catalog's. "closed" is an online store whose address somebody has, and which isn't open.
 */
export function findOnlineStore(
  catalog: StorefrontCatalog,
  { hostname = "", pathname = "" } = globalThis.location ?? {},
): "open" | "closed" | "none" {
  const isLive = isPremiumStoreLive(toFields(catalog));
  if (isOnlineStorePath(pathname)) return isLive ? "open" : "closed";
  return isLive && parseStoreSubdomainHost(hostname) ? "open" : "none";
}
