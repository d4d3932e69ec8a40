import { accountDoc } from "../../core/backend/accountPaths";
import { fillInMissing } from "../../core/backend/fillInMissing";
import type { StoreRecord } from "../../core/rules/accountRecords";

/** Stores that were looked at since the application started. */
const repaired = new Set<string>();

/** A store that has products keeps an inventory, also when it was made before anybody could choose. */
export function repairStoreDefaults({ id, inventoryEnabled }: StoreRecord): void {
  if (inventoryEnabled !== undefined || repaired.has(id)) return;
  repaired.add(id);
  fillInMissing("store defaults repair", accountDoc("stores", id), (store) => {
    if (!store || store.inventoryEnabled !== undefined) return undefined;
    const requireProfileSelection = Boolean(store.requireProfileSelection);
    return { inventoryEnabled: true, requireProfileSelection, repairedDefaultsAt: new Date().toISOString() };
  });
}
