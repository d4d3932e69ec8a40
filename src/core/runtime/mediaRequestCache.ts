/**
 * Photos of products as the cloud sent them. The pages and the offline worker share this cache, and it outlives every build:
 * a shop on a slow line would wait for days to see its photos again.
 */
export const INVENTORY_MEDIA_CACHE_NAME = "quorvi-inventory-media-v1";

const INVENTORY_MEDIA_CACHE_LIMIT = 160;

/** The oldest go first. */
export async function enforceInventoryMediaCacheLimit(cache: Cache): Promise<void> {
  const stored = await cache.keys();
  const surplus = stored.slice(0, Math.max(0, stored.length - INVENTORY_MEDIA_CACHE_LIMIT));
  await Promise.all(surplus.map((request) => cache.delete(request)));
}

/** As the cloud sent it, and readable: what is fetched as an `<img>` does it can't be edited, and counts for 7 MB. */
export function fetchReadablePhoto(address: string, signal?: AbortSignal): Promise<Response> {
  const ask = (cache: RequestCache) => fetch(address, { mode: "cors", credentials: "omit", cache, signal });
  // What the browser kept of a photo that a page only showed may lack the cloud's leave to read it.
  return ask("force-cache").catch(() => ask("reload"));
}
