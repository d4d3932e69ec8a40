import { isWebAddress } from "../../core/native/fileContents";
import {
  enforceInventoryMediaCacheLimit,
  fetchReadablePhoto,
  INVENTORY_MEDIA_CACHE_NAME,
} from "../../core/runtime/mediaRequestCache";
import { shareRunning } from "../../core/runtime/shareRunning";

/** Photos that were made out of the cache, by their address. They live as long as the page. */
const objectUrls = new Map<string, string>();

/** The photo as the cloud once sent it, without a network; empty when the device doesn't have it. */
export const readCachedImageObjectUrl = shareRunning(async (address) => {
  const known = objectUrls.get(address);
  if (known) return known;
  const photo = await readCachedPhoto(address).catch(() => undefined);
  if (!photo?.size) return "";
  const objectUrl = URL.createObjectURL(photo);
  objectUrls.set(address, objectUrl);
  return objectUrl;
});

async function readCachedPhoto(address: string): Promise<Blob | undefined> {
  const response = await (await openCache(address))?.match(address);
  return response?.blob();
}

/** The photo from the device, else from the cloud, which leaves a copy. Fails when it can't be had. */
export const loadPhoto = shareRunning(async (address) => {
  const cache = await openCache(address).catch(() => undefined);
  const response = (await cache?.match(address)) ?? (await fetchIntoCache(address, cache));
  const photo = response.ok ? await response.blob() : undefined;
  if (!photo?.size) throw new Error("inventory-media-image-load-failed");
  return photo;
});

async function fetchIntoCache(address: string, cache: Cache | undefined): Promise<Response> {
  const response = await fetchReadablePhoto(address);
  if (response.ok && cache) {
    // A full disk keeps no copy, and the page gets its photo all the same.
    await cache.put(address, response.clone()).catch(() => {});
    void enforceInventoryMediaCacheLimit(cache).catch(() => {});
  }
  return response;
}

/** Pages opened over plain HTTP in the local network have no caches. */
async function openCache(address: string): Promise<Cache | undefined> {
  return isWebAddress(address) && "caches" in globalThis ? caches.open(INVENTORY_MEDIA_CACHE_NAME) : undefined;
}
