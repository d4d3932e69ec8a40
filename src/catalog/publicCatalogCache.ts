import { toFields } from "../core/rules/cloudValues";
import { readStored, removeStored, writeStored } from "../core/runtime/deviceStorage";
import { waitForIdlePage } from "../core/runtime/idlePage";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";

/** The last catalog that a buyer saw of a store stands on the page at once, before any answer and without a network. */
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
  /** Older than a day. */
  isStale: boolean;
}

export const getFastPublicCatalogCacheKey = (catalogId: string) =>
  `quorvi-public-catalog-fast:${normalizeStoreSlug(catalogId)}`;

/** Null without one that may still be shown. Such a one goes. */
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
    const isUsable = schemaVersion === SCHEMA_VERSION && Boolean(toFields(catalog).snapshotSource);
    return isUsable ? (entry as CatalogFastCacheEntry) : undefined;
  } catch {
    return undefined;
  }
}

/** Under all names by which the buyer may come again, once the page is drawn. */
export async function scheduleFastCatalogCacheWrites(
  catalogIds: readonly string[],
  catalog: StorefrontCatalog,
): Promise<void> {
  await waitForIdlePage({ limitMs: LONGEST_WAIT_MS, fallbackMs: 0 });
  saveFastPublicCatalogCache(catalogIds, catalog);
}

/** Only what came from a store's published files. One that is too large takes the place of none. */
export function saveFastPublicCatalogCache(catalogIds: readonly string[], catalog: StorefrontCatalog): void {
  if (!catalog.snapshotSource) return;
  const entry: CatalogFastCacheEntry = {
    schemaVersion: SCHEMA_VERSION,
    cachedAt: Date.now(),
    snapshotVersion: catalog.snapshotVersion,
    catalog: { ...catalog, fastCache: true },
  };
  const text = JSON.stringify(entry);
  for (const key of listKeys(catalogIds)) {
    if (text.length > MAX_LENGTH) removeStored(key);
    else writeStored(key, text);
  }
}

/** A store that was closed isn't shown again, not even without a network. */
export function forgetFastPublicCatalog(catalogIds: readonly string[]): void {
  for (const key of listKeys(catalogIds)) removeStored(key);
}

const listKeys = (catalogIds: readonly string[]) =>
  new Set(catalogIds.filter(Boolean).map(getFastPublicCatalogCacheKey));
