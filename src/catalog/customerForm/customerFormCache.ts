import { toFields } from "../../core/rules/cloudValues";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { FormCatalog } from "./formCatalog";

/** The last form of a store that somebody opened here stands on the page before any answer. */
interface CustomerFormFastCacheEntry {
  schemaVersion: typeof SCHEMA_VERSION;
  cachedAt: number;
  catalog: FormCatalog;
}

const SCHEMA_VERSION = 1;
const MAX_LENGTH = 160_000;
const LIFETIME_MS = 30 * 86_400_000;

const getFastCustomerFormCacheKey = (catalogId: string) =>
  `quorvi-public-customer-form-fast:${normalizeStoreSlug(catalogId)}`;

/** Undefined without one that may still be shown. Such a one goes. */
export function readCustomerFormFastCache(catalogId: string): FormCatalog | undefined {
  const key = getFastCustomerFormCacheKey(catalogId);
  if (!catalogId || !readStored(key)) return undefined;
  const entry = toFields(readStoredJson(key)) as Partial<CustomerFormFastCacheEntry>;
  const ageMs = Date.now() - Number(entry.cachedAt);
  const isUsable = entry.schemaVersion === SCHEMA_VERSION && ageMs >= 0 && ageMs <= LIFETIME_MS;
  if (isUsable && entry.catalog?.publicCustomerFormConfig.fields.length) return entry.catalog;
  removeStored(key);
  return undefined;
}

/** Under all names by which somebody may come again. One that is too large leaves the earlier one there. */
export function saveFastCustomerFormCache(catalogIds: readonly string[], catalog: FormCatalog): void {
  const entry: CustomerFormFastCacheEntry = { schemaVersion: SCHEMA_VERSION, cachedAt: Date.now(), catalog };
  const text = JSON.stringify(entry);
  if (text.length > MAX_LENGTH) return;
  for (const key of new Set(catalogIds.filter(Boolean).map(getFastCustomerFormCacheKey))) writeStored(key, text);
}
