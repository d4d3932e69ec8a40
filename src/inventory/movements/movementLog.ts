import { asArray } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

const KEPT_ENTRIES = 500;

export const getInventoryMovementLogKey = (storeId: string) =>
  `inventoryVerificationMovements:${storeId.trim() || "local"}`;

/** What was added or corrected by hand on this device, the newest first. */
export function readInventoryMovementLog(storeId: string): object[] {
  return asArray(readStoredJson(getInventoryMovementLogKey(storeId))) as object[];
}

/** False when the device couldn't keep it. */
export function appendInventoryMovementLog(storeId: string, entry: object): boolean {
  const entries = [entry, ...readInventoryMovementLog(storeId)].slice(0, KEPT_ENTRIES);
  return writeStored(getInventoryMovementLogKey(storeId), JSON.stringify(entries));
}
