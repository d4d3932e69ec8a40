import { isRecord } from "../../core/rules/cloudValues";
import type { ImportInventoryTransfer } from "./importRecord";
import { normalizeImportTransfer } from "./normalizeImport";

type Transfer = ImportInventoryTransfer | null;

const readTransfer = (given: unknown): Transfer => (isRecord(given) ? normalizeImportTransfer(given) : null);

/**
 * Joins the inventory entries of an import from this device and the cloud, since two devices can enter different goods
 * while they are offline. `known` is the last state that both shared: what was added since on either side is kept, and
 * what was removed since on either side is dropped. So nobody enters the same goods again.
 */
export function joinTransfers(ownTransfer: unknown, knownTransfer: unknown, cloudTransfer: unknown): Transfer {
  const [own, known, cloud] = [readTransfer(ownTransfer), readTransfer(knownTransfer), readTransfer(cloudTransfer)];
  if (!own || !cloud) return own ?? cloud;
  const join = (field: "importedItemIds" | "pendingItemIds" | "skippedItemIds" | "inventoryProductIds") =>
    joinEntries({ own: own[field], known: known?.[field], cloud: cloud[field] }, (id) => id);
  return {
    ...(cloud.updatedAt > own.updatedAt ? cloud : own),
    importedItemIds: join("importedItemIds"),
    pendingItemIds: join("pendingItemIds"),
    skippedItemIds: join("skippedItemIds"),
    inventoryProductIds: join("inventoryProductIds"),
    damagedUnits: joinEntries(
      { own: own.damagedUnits, known: known?.damagedUnits, cloud: cloud.damagedUnits },
      ({ receiptId, itemId }) => `${receiptId}:${itemId}`,
    ),
  };
}

interface Versions<Entry> {
  own: readonly Entry[];
  known?: readonly Entry[];
  cloud: readonly Entry[];
}

function joinEntries<Entry>({ own, known = [], cloud }: Versions<Entry>, getKey: (entry: Entry) => string): Entry[] {
  const ownEntries = new Map(own.map((entry) => [getKey(entry), entry]));
  const cloudEntries = new Map(cloud.map((entry) => [getKey(entry), entry]));
  const knownKeys = new Set(known.map(getKey));
  const isKept = (key: string) => !knownKeys.has(key) || (ownEntries.has(key) && cloudEntries.has(key));
  return [...new Map([...cloudEntries, ...ownEntries])].filter(([key]) => isKept(key)).map(([, entry]) => entry);
}
