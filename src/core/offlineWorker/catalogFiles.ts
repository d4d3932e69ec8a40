/** The pages and the published files of stores' catalogs. */
import { parseStoreSubdomainHost } from "../settings/storeAddresses";
import { findStoredPage } from "./buildStarts";
import { findStored, isCacheablePublicResponse, keepCopy } from "./storedFiles";

/** These files outlive the builds. Changing the date here empties them at the next update. */
const PUBLIC_CATALOG_CACHE_VERSION = "quorvi-sw-2026-09-07-public-catalog-cache-v6";
export const PUBLIC_CATALOG_CACHE_NAME = `quorvi-public-catalog-data-${PUBLIC_CATALOG_CACHE_VERSION}`;
export const PUBLIC_CATALOG_MEDIA_CACHE_NAME = `quorvi-public-catalog-media-${PUBLIC_CATALOG_CACHE_VERSION}`;

/** A store's own host. Nothing runs there but its catalog. */
export const IS_STOREFRONT_ORIGIN = parseStoreSubdomainHost(location.hostname) !== null;

const PUBLIC_CATALOG_ROUTE_PATTERN = /^\/(catalogo?|tienda)(\/|$)/i;

/** Whether a page of this site, by its address, is a catalog. */
export function isPublicCatalogPath(address: string): boolean {
  const { origin, pathname } = new URL(address || "/", location.origin);
  return origin === location.origin && (IS_STOREFRONT_ORIGIN || PUBLIC_CATALOG_ROUTE_PATTERN.test(pathname));
}

/**
 * Every view of a catalog has the same page. One that takes longer than this is opened from the device. A newer page
 * takes the place of the stored one when its files are there too: `preparePublicCatalogOffline` brings them together.
 */
export async function networkFirstPublicCatalogNavigation(event: FetchEvent, limitMs: number): Promise<Response> {
  const { origin, pathname } = new URL(event.request.url);
  const key = origin + pathname;
  const abortion = new AbortController();
  const limit = setTimeout(() => abortion.abort(), limitMs);
  try {
    const response = await fetch(event.request, { cache: "no-store", signal: abortion.signal });
    // The browser follows a detour by itself.
    if (response.type === "opaqueredirect") return response;
    if (!isCacheablePublicResponse(response)) throw new Error(`public-navigation-${response.status}`);
    if (!(await findCatalogFile(key))) event.waitUntil(keepCopy(PUBLIC_CATALOG_CACHE_NAME, key, response));
    return response;
  } catch (error) {
    return (await findCatalogPage(key)) ?? Promise.reject(error);
  } finally {
    clearTimeout(limit);
  }
}

/**
 * Finds a catalog's page. On a device with the shop's application that is the same page, and always stored as a whole.
 */
async function findCatalogPage(key: string): Promise<Response | undefined> {
  const ownPage = IS_STOREFRONT_ORIGIN ? undefined : await findStoredPage();
  return ownPage ?? (await findCatalogFile(key)) ?? findCatalogFile("/");
}

const findCatalogFile = (address: string) => findStored(address, { cacheName: PUBLIC_CATALOG_CACHE_NAME });

/**
 * Prices and stock: the newest, unless the buyer would wait for it longer than this. A page that asks for what it knows to
 * be new has something to show meanwhile.
 */
export async function networkFirstPublicCatalogData(event: FetchEvent, limitMs: number): Promise<Response> {
  const { request } = event;
  const newest = fetch(request).then((response) => {
    event.waitUntil(keepCopy(PUBLIC_CATALOG_CACHE_NAME, request.url, response));
    return response;
  });
  event.waitUntil(newest.catch(() => {}));
  const stored = await findCatalogFile(request.url);
  if (!stored) return newest;
  const newestOrStored = newest.catch(() => stored);
  if (request.cache === "no-cache") return newestOrStored;
  const isLate = new Promise<Response>((resolve) => setTimeout(resolve, limitMs, stored));
  return Promise.race([newestOrStored, isLate]);
}
