import { toFields } from "../core/rules/cloudValues";
import { isCatalogBlocked } from "../core/rules/storeStatus";
import { listStoredKeys, readStored, removeStored, writeStored } from "../core/runtime/deviceStorage";
import { waitForIdlePage } from "../core/runtime/idlePage";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";

/** The last catalog that a buyer saw of a store. It is shown at once, before any answer and even without a network. */
interface CatalogFastCacheEntry {
  schemaVersion: typeof SCHEMA_VERSION;
  cachedAt: number;
  snapshotVersion: string;
  catalog: StorefrontCatalog & { fastCache: true };
}

const SCHEMA_VERSION = 2;
const MAX_LENGTH = 1_500_000;
const DAY_MS = 86_400_000;
const LIFETIME_MS = 7 * DAY_MS;
const LONGEST_WAIT_MS = 1_200;

export interface CachedCatalog {
  catalog: StorefrontCatalog;
  /** True when the copy is older than a day. */
  isStale: boolean;
}

const KEY_START = "quorvi-public-catalog-fast:";

export const getFastPublicCatalogCacheKey = (catalogId: string) => KEY_START + normalizeStoreSlug(catalogId);

/** Returns the stored catalog. Null if there is none or it must no longer be shown; then it is deleted. */
export function readFastPublicCatalogCache(catalogId: string): CachedCatalog | null {
  const key = getFastPublicCatalogCacheKey(catalogId);
  const text = catalogId && readStored(key);
  if (!text) return null;
  const entry = text.length <= MAX_LENGTH ? parseEntry(text) : undefined;
  const ageMs = Date.now() - (entry?.cachedAt ?? Number.NaN);
  if (entry && ageMs >= 0 && ageMs <= LIFETIME_MS) return { catalog: entry.catalog, isStale: ageMs > DAY_MS };
  removeStored(key);
  return null;
}

function parseEntry(text: string): CatalogFastCacheEntry | undefined {
  try {
    const entry: unknown = JSON.parse(text);
    const { schemaVersion, catalog } = toFields(entry);
    const isUsable = schemaVersion === SCHEMA_VERSION && isKept(toFields(catalog));
    return isUsable ? (entry as CatalogFastCacheEntry) : undefined;
  } catch {
    return undefined;
  }
}

/** Stores the catalog once the page is drawn, under all names by which the buyer may return. */
export async function scheduleFastCatalogCacheWrites(
  catalogIds: readonly string[],
  catalog: StorefrontCatalog,
): Promise<void> {
  await waitForIdlePage({ limitMs: LONGEST_WAIT_MS, fallbackMs: 0 });
  saveFastPublicCatalogCache(catalogIds, catalog);
}

/**
 * Returns true for catalogs that are stored: those from published files, and blocked ones, so that they stay closed
 * without a network.
 */
const isKept = (catalog: Pick<Partial<StorefrontCatalog>, "snapshotSource" | "status">) =>
  Boolean(catalog.snapshotSource) || isCatalogBlocked(catalog);

/** Stores a catalog at once. If it is too large, the previous copy is deleted. */
export function saveFastPublicCatalogCache(catalogIds: readonly string[], catalog: StorefrontCatalog): void {
  if (!isKept(catalog)) return;
  const entry: CatalogFastCacheEntry = {
    schemaVersion: SCHEMA_VERSION,
    cachedAt: Date.now(),
    snapshotVersion: catalog.snapshotVersion,
    catalog: { ...catalog, fastCache: true },
  };
  const text = JSON.stringify(entry);
  const keys = [...new Set(catalogIds.filter(Boolean).map(getFastPublicCatalogCacheKey))];
  for (const key of keys) {
    if (text.length > MAX_LENGTH) removeStored(key);
    else if (!writeStored(key, text)) makeRoom(keys, () => writeStored(key, text));
  }
}

/**
 * Deletes the other catalogs to make room, because a few large ones fill the site's storage. The one that is open now
 * is more important.
 */
function makeRoom(keptKeys: readonly string[], write: () => void): void {
  for (const key of listStoredKeys()) if (key.startsWith(KEY_START) && !keptKeys.includes(key)) removeStored(key);
  write();
}
