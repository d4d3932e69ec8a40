import { shareRunning } from "../../core/runtime/shareRunning";
import { listProductMediaUrls } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readLocalDb } from "../../local-first/localTransaction";
import { cacheInventoryMediaFromUrl, MEDIA_CACHE_STORE } from "./mediaCache";
import { getInventoryMediaDescriptor, getMediaCacheKey, type InventoryMediaDescriptor } from "./mediaDescriptor";

/** The event on the window after photos of a store have been copied to the device. */
export const MEDIA_CACHE_WARMED_EVENT = "quorvi:inventory-media-cache-warmed";

const MAX_PRODUCTS = 180;
const DOWNLOADS_AT_ONCE = 2;
const REPORTED_AT_ONCE = 6;

/** Lists the first photo of each of the store's first products that have one. */
export function listPhotosToWarm(products: Iterable<InventoryProduct>): InventoryMediaDescriptor[] {
  const photos: InventoryMediaDescriptor[] = [];
  for (const product of products) {
    if (!product.image && !product.images && !product.inventoryMediaStorage) continue;
    const photo = getInventoryMediaDescriptor(product, 0, listProductMediaUrls(product)[0] ?? "");
    if (photo) photos.push(photo);
    if (photos.length === MAX_PRODUCTS) break;
  }
  return photos;
}

/**
 * Copies a store's photos to the device before somebody needs them without a network, and returns how many were copied.
 * They stay out of the memory, which is for visible photos.
 */
export const warmInventoryMediaCache = shareRunning(
  async (storeId: string, photos: readonly InventoryMediaDescriptor[]): Promise<number> => {
    const listKeys = readLocalDb([MEDIA_CACHE_STORE], (stored) => stored.listKeys(MEDIA_CACHE_STORE, storeId));
    const known = new Set(await listKeys.catch(() => []));
    const missing = photos.filter((photo) => !known.has(getMediaCacheKey(photo, "thumb")));
    let [cachedCount, reportedCount] = [0, 0];
    const report = () => {
      const detail = { storeId, cachedCount: cachedCount - reportedCount, checkedCount: missing.length };
      reportedCount = cachedCount;
      globalThis.window?.dispatchEvent(new CustomEvent(MEDIA_CACHE_WARMED_EVENT, { detail }));
    };
    const waiting = missing.values();
    const download = async () => {
      for (const photo of waiting) {
        if (!(await cacheInventoryMediaFromUrl(photo, "thumb", { promoteToMemory: false }))) continue;
        cachedCount++;
        if (cachedCount - reportedCount === REPORTED_AT_ONCE) report();
      }
    };
    await Promise.all(Array.from({ length: DOWNLOADS_AT_ONCE }, download));
    if (cachedCount > reportedCount) report();
    return cachedCount;
  },
);
