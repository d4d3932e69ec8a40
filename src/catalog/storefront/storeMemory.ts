import { listStoredKeys, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
import { getLastingCatalogId } from "../../core/settings/storeAddresses";

/**
 * What a buyer's phone remembers of a store. The keys end with the catalog's id, which begins with the store's name. The
 * memory outlives a new name, because only the end of the id counts, which names the owner and the store.
 */
function getLastingKey(key: string): string {
  const start = key.lastIndexOf(":") + 1;
  return key.slice(0, start) + getLastingCatalogId(key.slice(start));
}

/** Lists the keys under which this was kept while the store had other names. */
function listFormerKeys(key: string): string[] {
  const lasting = getLastingKey(key);
  return listStoredKeys().filter((stored) => stored !== lasting && getLastingKey(stored) === lasting);
}

/** Returns what is kept. It is more than one value if the store was renamed and nothing was written since. */
export const readStoreMemory = (key: string): unknown[] =>
  [getLastingKey(key), ...listFormerKeys(key)].map((stored) => readStoredJson(stored)).filter(Boolean);

/** Keeps this value in place of all earlier ones. Returns false if the device can't store it. */
export function writeStoreMemory(key: string, value: unknown): boolean {
  if (!writeStored(getLastingKey(key), JSON.stringify(value))) return false;
  for (const former of listFormerKeys(key)) removeStored(former);
  return true;
}

export function removeStoreMemory(key: string): void {
  for (const stored of [getLastingKey(key), ...listFormerKeys(key)]) removeStored(stored);
}
