import {
  listStoredKeys,
  readStoredJson,
  removeStored,
  type StorageArea,
  writeStored,
} from "../../core/runtime/deviceStorage";
import { getLastingCatalogId } from "../../core/settings/storeAddresses";

/**
 * What a buyer's phone remembers of a store. The keys contain the catalog's id, which begins with the store's name. The
 * memory outlives a new name, because only the end of the id counts, which names the owner and the store.
 */
const getLastingKey = (key: string) => key.split(":").map(getLastingCatalogId).join(":");

/** Lists the key, and those under which the same was kept while the store had other names. */
function listKeys(key: string, area?: StorageArea): string[] {
  const lasting = getLastingKey(key);
  const isFormer = (stored: string) => stored !== lasting && getLastingKey(stored) === lasting;
  return [lasting, ...listStoredKeys(area).filter(isFormer)];
}

/** Returns what is kept. It is more than one value if the store was renamed and nothing was written since. */
export const readStoreMemory = (key: string, area?: StorageArea): unknown[] =>
  listKeys(key, area)
    .map((stored) => readStoredJson(stored, area))
    .filter(Boolean);

/** Keeps this value in place of all earlier ones. Returns false if the device can't store it. */
export function writeStoreMemory(key: string, value: unknown, area?: StorageArea): boolean {
  const [lasting = key, ...former] = listKeys(key, area);
  if (!writeStored(lasting, JSON.stringify(value), area)) return false;
  for (const stored of former) removeStored(stored, area);
  return true;
}

export function removeStoreMemory(key: string, area?: StorageArea): void {
  for (const stored of listKeys(key, area)) removeStored(stored, area);
}
