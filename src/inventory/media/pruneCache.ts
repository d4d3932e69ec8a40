import { getInventoryThumbnailUrl, listPhotos, listProductMediaUrls } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { readInTurns, readLocalDb, writeInTurns } from "../../local-first/localTransaction";
import { forgetMemoryCopies, type InventoryMediaCacheEntry, MEDIA_CACHE_STORE } from "./mediaCache";
import { getInventoryMediaDescriptor, getMediaCacheKey } from "./mediaDescriptor";

const MAX_ENTRIES = 360;
const MAX_BYTES = 72 * 1_048_576;

/**
 * Removes the copies of photos that a store no longer has. If there are too many others, those that weren't used for
 * the longest time are removed too. Returns how many were removed. If the given list lacks products that the device
 * has, it isn't fully loaded, and nothing is removed.
 */
export async function pruneInventoryMediaCache(
  storeId: string,
  products: readonly InventoryProduct[],
): Promise<number | undefined> {
  const [productIds, keys] = await readLocalDb(["inventory", MEDIA_CACHE_STORE], (stored) =>
    Promise.all([stored.listKeys("inventory", storeId), stored.listKeys(MEDIA_CACHE_STORE, storeId)]),
  );
  if (products.length === 0 || products.length < productIds.length) return undefined;
  const entries = await readInTurns(MEDIA_CACHE_STORE, keys, describeEntry);
  const cachedProducts = new Set(entries.map(({ productId }) => productId));
  const wanted = new Set(products.filter(({ id }) => cachedProducts.has(id)).flatMap(listWantedKeys));
  const kept = new Set(keepNewest(entries.filter(({ id }) => wanted.has(id))));
  const removed = entries.filter((entry) => !kept.has(entry)).map(({ id }) => id);
  await writeInTurns(MEDIA_CACHE_STORE, removed, (transaction, id) => transaction.delete(MEDIA_CACHE_STORE, id));
  forgetMemoryCopies(removed);
  return removed.length;
}

type EntryDescription = ReturnType<typeof describeEntry>;

/** Describes a copy without its photo, because all photos together can be larger than a phone's memory. */
function describeEntry({ id, productId, size, dataUrl, createdAt, lastUsedAt }: InventoryMediaCacheEntry) {
  return { id, productId, size: size || dataUrl.length, usedAt: lastUsedAt || createdAt };
}

/**
 * Lists the keys of the small and the large copy of each photo, including those of variants, add-ons and components.
 */
function listWantedKeys(product: InventoryProduct): string[] {
  const ownPhotos = listProductMediaUrls(product, { preferThumbnail: false });
  const { variants = [], addons = [], componentItems = [] } = product;
  const photosOfParts = [...variants, ...addons, ...componentItems].flatMap(listPhotos);
  return [...ownPhotos, ...photosOfParts].flatMap((photo) => {
    const thumbnail = getInventoryMediaDescriptor(product, 0, getInventoryThumbnailUrl(product, photo));
    const original = getInventoryMediaDescriptor(product, 0, photo);
    if (!thumbnail || !original) return [];
    return [getMediaCacheKey(thumbnail, "thumb"), getMediaCacheKey(original, "detail")];
  });
}

function keepNewest(entries: EntryDescription[]): EntryDescription[] {
  let bytes = 0;
  return entries
    .sort((a, b) => (a.usedAt < b.usedAt ? 1 : -1))
    .slice(0, MAX_ENTRIES)
    .filter(({ size }) => {
      bytes += size;
      return bytes <= MAX_BYTES;
    });
}
