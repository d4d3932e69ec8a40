import { isRecord } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";

const KEPT_ENTRIES = 500;

const getInventoryMovementLogKey = (storeId: string) => `inventoryVerificationMovements:${storeId.trim() || "local"}`;

/** What was added or corrected by hand on this device, the newest first. */
export function readInventoryMovementLog(storeId: string): object[] {
  return asArray(readStoredJson(getInventoryMovementLogKey(storeId))).filter(isRecord);
}

/** False when the device couldn't keep it. */
export function appendInventoryMovementLog(storeId: string, entry: object): boolean {
  if (!isRecord(entry)) return false;
  const logged = readInventoryMovementLog(storeId);
  const id = firstText(entry.id) || drawId(logged);
  const entries = [{ ...entry, id }, ...logged].slice(0, KEPT_ENTRIES);
  return writeStored(getInventoryMovementLogKey(storeId), JSON.stringify(entries));
}

/** Two of one moment stay two: the report lists each id once. */
function drawId(logged: readonly object[]): string {
  const taken = new Set(logged.map((entry) => (entry as { id?: unknown }).id));
  let time = Date.now();
  while (taken.has(`inventory-movement-${time}`)) time++;
  return `inventory-movement-${time}`;
}
