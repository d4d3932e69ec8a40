import { isWebAddress } from "../../core/native/fileContents";
import {
  enforceInventoryMediaCacheLimit,
  fetchReadablePhoto,
  INVENTORY_MEDIA_CACHE_NAME,
} from "../../core/runtime/mediaRequestCache";
import { shareRunning } from "../../core/runtime/shareRunning";

/** The local addresses of photos from the cache, by their original address. They last as long as the page. */
const objectUrls = new Map<string, string>();

/** Returns a photo as the cloud once sent it, even without a network. Empty if the device doesn't have it. */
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

/** Loads a photo from the device, or else from the cloud, of which a copy is kept. Rejects if it can't be loaded. */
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
    // A full disk keeps no copy, but the page still gets its photo.
    await cache.put(address, response.clone()).catch(() => {});
    void enforceInventoryMediaCacheLimit(cache).catch(() => {});
  }
  return response;
}

/** Pages opened over plain HTTP in the local network have no caches. */
async function openCache(address: string): Promise<Cache | undefined> {
  return isWebAddress(address) && "caches" in globalThis ? caches.open(INVENTORY_MEDIA_CACHE_NAME) : undefined;
}
