import { accountDoc } from "../../core/backend/accountPaths";
import { fillInMissing } from "../../core/backend/fillInMissing";
import type { StoreRecord } from "../../core/rules/accountRecords";

/** The ids of the stores that were checked since the application started. */
const repaired = new Set<string>();

/** Switches the inventory on for older stores that were made before this setting existed. */
export function repairStoreDefaults({ id, inventoryEnabled }: StoreRecord): void {
  if (inventoryEnabled !== undefined || repaired.has(id)) return;
  repaired.add(id);
  fillInMissing("store defaults repair", accountDoc("stores", id), (store) => {
    if (!store || store.inventoryEnabled !== undefined) return undefined;
    const requireProfileSelection = Boolean(store.requireProfileSelection);
    return { inventoryEnabled: true, requireProfileSelection, repairedDefaultsAt: new Date().toISOString() };
  });
}
