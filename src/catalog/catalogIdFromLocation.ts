import {
  decodePathSegment,
  getStorePagePath,
  parseStoreSubdomainHost,
  splitPath,
} from "../core/settings/storeAddresses";

/** Returns the catalog's name in the page's address: its id, or the store's short name. Empty on other pages. */
export function getCatalogIdFromLocation(): string {
  const { hostname = "", pathname = "" } = globalThis.location ?? {};
  const store = parseStoreSubdomainHost(hostname);
  if (store) return store.publicSlug;
  const [first = "", second = ""] = splitPath(pathname);
  if (getStorePagePath(pathname)) return decodePathSegment(first);
  return ["catalog", "catalogo", "tienda"].includes(first.toLowerCase()) ? decodePathSegment(second) : "";
}
