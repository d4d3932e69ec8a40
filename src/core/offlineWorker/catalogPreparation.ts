/** Keeps a whole catalog on a buyer's device: its pages, what they run on, its products, and for installed ones its photos. */
import type { CatalogOfflineRequest, CatalogOfflineResult } from "../runtime/workerMessages";
import { parseAddress } from "../settings/storeAddresses";
import { PUBLIC_CATALOG_CACHE_NAME, PUBLIC_CATALOG_MEDIA_CACHE_NAME } from "./catalogFiles";
import {
  type BudgetOptions,
  getPublicCatalogEffectiveStorageLimitBytes,
  getPublicCatalogStorageEstimate,
  normalizePublicCatalogOfflineLimitBytes,
  putPublicCatalogMediaResponse,
} from "./photoBudget";
import { fetchPhoto } from "./photos";
import { fetchWholeFile, findStored, fourAtATime, STORED_FILE } from "./storedFiles";

const MAX_CHUNKS = 1_000;

/** Counts of the photos that were asked for. */
interface PhotoCounts {
  total: number;
  cached: number;
  skipped: number;
  limited: boolean;
  /** The highest that were seen; 0 where nothing was measured. */
  usageBytes: number;
  quotaBytes: number;
}

/**
 * Stores a catalog for use without a network. Files that don't arrive stay as they were stored before, and those that
 * it no longer needs are removed.
 */
export async function preparePublicCatalogOffline(
  request: Partial<CatalogOfflineRequest>,
): Promise<CatalogOfflineResult> {
  const cache = await caches.open(PUBLIC_CATALOG_CACHE_NAME);
  const files = [request.routeUrls, request.shellUrls, request.snapshotUrls].flatMap(listAddresses);
  const cachedFiles = await cachePublicCatalogFiles(cache, files);
  const manifests = listAddresses(request.snapshotUrls).filter((file) =>
    /\/manifest\.json$/i.test(new URL(file).pathname),
  );
  const listed = await Promise.all(manifests.map((manifest) => listChunks(cache, manifest)));
  const chunks = [...new Set(listed.flat())];
  const cachedChunks = await cachePublicCatalogFiles(cache, chunks);
  const photos = await cachePublicCatalogPhotos(request);
  await pruneObsoletePublicCatalogResources(cache, [...files, ...chunks]);

  const estimate = await getPublicCatalogStorageEstimate();
  return {
    cachedCount: cachedFiles + cachedChunks + photos.cached,
    totalCount: files.length + chunks.length + photos.total,
    cachedMediaCount: photos.cached,
    totalMediaCount: photos.total,
    skippedMediaCount: photos.skipped,
    limited: photos.limited,
    offlineMediaLimitBytes: normalizePublicCatalogOfflineLimitBytes(request.offlineMediaLimitBytes),
    offlineMediaUnlimited: request.offlineMediaUnlimited === true,
    estimatedUsageBytes: photos.usageBytes || estimate.usageBytes,
    estimatedQuotaBytes: photos.quotaBytes || estimate.quotaBytes,
  };
}

/** Whole addresses, each once. */
function listAddresses(addresses: unknown): string[] {
  const list: unknown[] = Array.isArray(addresses) ? addresses : [];
  return [...new Set(list.map(normalizePublicCatalogCacheUrl).filter(Boolean))];
}

/** The address in one form; empty for what can't be fetched. */
function normalizePublicCatalogCacheUrl(address: unknown): string {
  const url = parseAddress(String(address), location.origin);
  return url && /^https?:$/.test(url.protocol) ? url.href : "";
}

/** Stores files, and returns how many of them are on the device afterwards. */
async function cachePublicCatalogFiles(cache: Cache, addresses: string[]): Promise<number> {
  let cachedCount = 0;
  await fourAtATime(addresses, async (address) => {
    if (await cachePublicCatalogFile(cache, address)) cachedCount += 1;
  });
  return cachedCount;
}

async function cachePublicCatalogFile(cache: Cache, address: string): Promise<boolean> {
  const { origin, pathname } = new URL(address);
  if (origin !== location.origin) return false;
  try {
    // An asset is named after its content: a stored one is as good as new.
    const asset = pathname.startsWith("/assets/") ? await findStored(address) : undefined;
    await cache.put(address, asset ?? (await fetchWholeFile(address)));
    return true;
  } catch {
    return isStored(cache, address);
  }
}

async function isStored(cache: Cache, address: string): Promise<boolean> {
  return Boolean(await cache.match(address, STORED_FILE));
}

/** Large catalogs are published in pieces. The list of them also lies under the store's short name, the pieces don't. */
async function listChunks(cache: Cache, manifest: string): Promise<string[]> {
  const stored = await cache.match(manifest, STORED_FILE);
  const content = await stored?.json().catch(() => undefined);
  const chunks: unknown[] = Array.isArray(content?.chunks) ? content.chunks.slice(0, MAX_CHUNKS) : [];
  const folder = content?.catalogId ? new URL(`../${encodeURIComponent(content.catalogId)}/`, manifest) : manifest;
  return chunks.map((chunk, position) => {
    const { index } = (chunk ?? {}) as { index?: unknown };
    const number = Number.isInteger(index) && Number(index) >= 0 ? Number(index) : position;
    return new URL(`chunks/products-${String(number).padStart(3, "0")}.json`, folder).href;
  });
}

/** Stores photos one after the other, the most important first. */
async function cachePublicCatalogPhotos(request: Partial<CatalogOfflineRequest>): Promise<PhotoCounts> {
  const counts: PhotoCounts = { total: 0, cached: 0, skipped: 0, limited: false, usageBytes: 0, quotaBytes: 0 };
  // Somebody who only looks into a catalog gets no photos stored, and keeps those of an earlier visit.
  if (request.cacheProfile !== "installed") return counts;
  const cache = await caches.open(PUBLIC_CATALOG_MEDIA_CACHE_NAME);
  const photos = listAddresses(request.mediaUrls);
  const required = new Set(listAddresses(request.requiredMediaUrls));
  const unlimited = request.offlineMediaUnlimited === true;
  const kept: string[] = [];
  // Removes old photos first, which makes room.
  await pruneObsoletePublicCatalogResources(cache, photos);
  for (const address of photos) {
    const options = { limitBytes: request.offlineMediaLimitBytes, unlimited, required: required.has(address) };
    const result = await cachePublicCatalogPhoto(cache, address, options);
    if (result.cached) kept.push(address);
    else if (result.limited || result.skipped) counts.skipped += 1;
    counts.limited ||= result.limited && !unlimited;
    counts.usageBytes = Math.max(counts.usageBytes, result.estimatedUsageBytes);
    counts.quotaBytes = Math.max(counts.quotaBytes, result.estimatedQuotaBytes);
  }
  await pruneObsoletePublicCatalogResources(cache, kept);
  return { ...counts, total: photos.length, cached: kept.length };
}

async function cachePublicCatalogPhoto(cache: Cache, address: string, options: BudgetOptions) {
  const nothing = { cached: false, limited: false, skipped: false, estimatedUsageBytes: 0, estimatedQuotaBytes: 0 };
  try {
    if (await isStored(cache, address)) {
      if (options.unlimited || options.required) return { ...nothing, cached: true };
      const estimate = await getPublicCatalogStorageEstimate();
      const isFull = estimate.usageBytes >= getPublicCatalogEffectiveStorageLimitBytes(options.limitBytes, estimate);
      const { usageBytes: estimatedUsageBytes, quotaBytes: estimatedQuotaBytes } = estimate;
      return { cached: !isFull, limited: isFull, skipped: isFull, estimatedUsageBytes, estimatedQuotaBytes };
    }
    const response = await fetchPhoto(new Request(address, { mode: "no-cors", credentials: "omit" }));
    return await putPublicCatalogMediaResponse(cache, address, response, options);
  } catch {
    return { ...nothing, cached: await isStored(cache, address) };
  }
}

async function pruneObsoletePublicCatalogResources(cache: Cache, retained: string[]): Promise<void> {
  const kept = new Set(retained);
  const obsolete = (await cache.keys()).filter(({ url }) => !kept.has(url));
  await Promise.all(obsolete.map((request) => cache.delete(request, STORED_FILE)));
}
