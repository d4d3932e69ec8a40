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

/**
 * Fetches a photo as the cloud sent it, in a form that can be read. Fetched like an `<img>`, it couldn't be edited, and
 * would count as 7 MB.
 */
export function fetchReadablePhoto(address: string, signal?: AbortSignal): Promise<Response> {
  const ask = (cache: RequestCache) => fetch(address, { mode: "cors", credentials: "omit", cache, signal });
  // The browser's copy of a photo that was only shown may lack the cloud's permission to read it.
  return ask("force-cache").catch(() => ask("reload"));
}
