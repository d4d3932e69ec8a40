import { isRecord } from "../../core/rules/cloudValues";
import { asArray, firstText } from "../../core/rules/text";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";

const KEPT_ENTRIES = 500;

const getInventoryMovementLogKey = (storeId: string) => `inventoryVerificationMovements:${storeId.trim() || "local"}`;

/** Returns what was added or corrected by hand on this device, newest first. */
export function readInventoryMovementLog(storeId: string): object[] {
  return asArray(readStoredJson(getInventoryMovementLogKey(storeId))).filter(isRecord);
}

/** Returns false when the device couldn't save the entries. They replace earlier entries with the same `changeId`. */
export function appendInventoryMovementLog(storeId: string, ...entries: object[]): boolean {
  if (!entries.every(isRecord)) return false;
  const isToldAnew = ({ changeId }: { changeId?: unknown }) =>
    Boolean(changeId) && entries.some((entry) => (entry as { changeId?: unknown }).changeId === changeId);
  let logged = readInventoryMovementLog(storeId).filter((entry) => !isToldAnew(entry));
  for (const entry of entries) logged = [{ ...entry, id: firstText(entry.id) || drawId(logged) }, ...logged];
  return writeStored(getInventoryMovementLogKey(storeId), JSON.stringify(logged.slice(0, KEPT_ENTRIES)));
}

export const forgetInventoryMovementLog = (storeId: string) => removeStored(getInventoryMovementLogKey(storeId));

/**
 * Returns an id that no entry has yet. The report lists each id once, so two entries of the same moment need two ids.
 */
function drawId(logged: readonly object[]): string {
  const taken = new Set(logged.map((entry) => (entry as { id?: unknown }).id));
  let time = Date.now();
  while (taken.has(`inventory-movement-${time}`)) time++;
  return `inventory-movement-${time}`;
}
