import { toFields } from "../../core/rules/cloudValues";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { normalizeStoreSlug } from "../../core/settings/storeAddresses";
import type { FormCatalog } from "./formCatalog";

/** The last form of a store that was opened on this device. It is shown before any answer from the cloud. */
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

/** Returns the stored form. Undefined if there is none or it must no longer be shown; then it is deleted. */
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

/** Stores the form under all names by which a customer may return. If it is too large, the earlier one stays. */
export function saveFastCustomerFormCache(catalogIds: readonly string[], catalog: FormCatalog): void {
  const entry: CustomerFormFastCacheEntry = { schemaVersion: SCHEMA_VERSION, cachedAt: Date.now(), catalog };
  const text = JSON.stringify(entry);
  if (text.length > MAX_LENGTH) return;
  for (const key of new Set(catalogIds.filter(Boolean).map(getFastCustomerFormCacheKey))) writeStored(key, text);
}
