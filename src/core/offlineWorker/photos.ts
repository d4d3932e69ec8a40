/** Photos of products and stores, from the device once they were seen. Catalogs and the shop keep theirs apart. */
import {
  enforceInventoryMediaCacheLimit,
  fetchReadablePhoto,
  INVENTORY_MEDIA_CACHE_NAME,
} from "../runtime/mediaRequestCache";
import { fileAddress } from "../settings/backendSettings";
import { decodePathSegment } from "../settings/storeAddresses";
import { isPublicCatalogPath, PUBLIC_CATALOG_MEDIA_CACHE_NAME } from "./catalogFiles";
import { putPublicCatalogMediaResponse } from "./photoBudget";
import { findStored, isCacheablePublicResponse, STORED_FILE } from "./storedFiles";

declare const self: ServiceWorkerGlobalScope;

export function isPublicCatalogImageRequest({ destination, referrer }: Request): boolean {
  return destination === "image" && isPublicCatalogPath(referrer);
}

/** A request to another site doesn't say which page it comes from; the page itself does. */
export async function openForeignPhoto(event: FetchEvent): Promise<Response> {
  const page = await self.clients.get(event.clientId);
  if (page && isPublicCatalogPath(page.url)) return cacheFirstPublicCatalogImage(event);
  const isOurs = isInventoryMediaStorageRequest(new URL(event.request.url));
  return isOurs ? cacheInventoryMediaRequest(event) : fetch(event.request);
}

export async function cacheFirstPublicCatalogImage({ request }: FetchEvent): Promise<Response> {
  const cache = await caches.open(PUBLIC_CATALOG_MEDIA_CACHE_NAME);
  const stored = await findPhoto(cache, request);
  if (stored) return stored;
  try {
    const response = await fetchPhoto(request);
    await putPublicCatalogMediaResponse(cache, request.url, response);
    return response;
  } catch {
    // The page's own icons lie with the application.
    return (await findStored(request.url)) ?? Response.error();
  }
}

/**
 * Files alone: what the cloud says about them changes. Those by which owners prove who they are aren't for everybody: they are
 * asked for with somebody's rights, and no device keeps them.
 */
export function isInventoryMediaStorageRequest({ origin, pathname, searchParams, search }: URL): boolean {
  const names = decodePathSegment(pathname) + decodePathSegment(search);
  return origin === fileAddress && searchParams.get("alt") === "media" && PUBLIC_MEDIA.test(names);
}

const PUBLIC_MEDIA = /inventoryMedia\/|storeMedia\/[^/]+\/public\//;

async function cacheInventoryMediaRequest(event: FetchEvent): Promise<Response> {
  const { request } = event;
  const cache = await caches.open(INVENTORY_MEDIA_CACHE_NAME);
  const stored = await findPhoto(cache, request);
  if (stored) return stored;
  const response = await fetchPhoto(request);
  if (isCacheablePublicResponse(response)) {
    const copy = response.clone();
    const keep = async () => {
      await cache.put(request.url, copy);
      await enforceInventoryMediaCacheLimit(cache);
    };
    event.waitUntil(keep().catch(() => {}));
  }
  return response;
}

/** Finds a stored photo. A page that wants to read the photo can't use a copy that may only be shown. */
async function findPhoto(cache: Cache, { url, mode }: Request): Promise<Response | undefined> {
  const stored = await cache.match(url, STORED_FILE);
  return stored?.type === "opaque" && mode === "cors" ? undefined : stored;
}

/** Readable where its site allows that. */
export async function fetchPhoto(request: Request): Promise<Response> {
  try {
    return await fetchReadablePhoto(request.url);
  } catch {
    return fetch(request);
  }
}
