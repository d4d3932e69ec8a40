import { isRecord } from "../../core/rules/cloudValues";
import type { ImportInventoryTransfer } from "./importRecord";
import { listIds, normalizeImportTransfer } from "./normalizeImport";

type Transfer = ImportInventoryTransfer | null;

const readTransfer = (given: unknown): Transfer => (isRecord(given) ? normalizeImportTransfer(given) : null);

/**
 * Joins the inventory entries of an import from this device and the cloud, since two devices can enter different goods
 * while they are offline. `known` is the last state that both shared: ids added since on either side are kept, and ids
 * removed since on either side are dropped. So nobody enters the same goods again.
 */
export function joinTransfers(ownTransfer: unknown, knownTransfer: unknown, cloudTransfer: unknown): Transfer {
  const [own, known, cloud] = [readTransfer(ownTransfer), readTransfer(knownTransfer), readTransfer(cloudTransfer)];
  if (!own || !cloud) return own ?? cloud;
  const join = (field: "importedItemIds" | "pendingItemIds" | "skippedItemIds" | "inventoryProductIds") =>
    listIds(cloud[field], own[field]).filter(
      (id) => !known?.[field].includes(id) || (own[field].includes(id) && cloud[field].includes(id)),
    );
  return {
    ...(cloud.updatedAt > own.updatedAt ? cloud : own),
    importedItemIds: join("importedItemIds"),
    pendingItemIds: join("pendingItemIds"),
    skippedItemIds: join("skippedItemIds"),
    inventoryProductIds: join("inventoryProductIds"),
  };
}
