import { isRecord } from "../../core/rules/cloudValues";
import { readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * Parts of a store that changed in the cloud, and of which its other devices haven't heard yet, with the time of the
 * change. They outlast the page: a phone often closes it as soon as a sale is sent.
 */
type UntoldChanges = Readonly<Record<string, unknown>>;

const getKey = (storeId: string) => `quorvi:untold-changes:${storeId}`;

function readUntoldChanges(storeId: string): UntoldChanges {
  const stored = readStoredJson(getKey(storeId));
  return isRecord(stored) ? stored : {};
}

/** Gives all that is to be told by then. */
export function noteUntoldChanges(storeId: string, modules: readonly string[]): UntoldChanges {
  const now = new Date().toISOString();
  const untold = { ...readUntoldChanges(storeId), ...Object.fromEntries(modules.map((module) => [module, now])) };
  if (modules.length > 0) writeStored(getKey(storeId), JSON.stringify(untold));
  return untold;
}

/** Forgets what the other devices were told. What changed again meanwhile stays, to be told next. */
export function forgetToldChanges(storeId: string, told: UntoldChanges): void {
  const left = Object.entries(readUntoldChanges(storeId)).filter(([module, time]) => told[module] !== time);
  if (left.length > 0) writeStored(getKey(storeId), JSON.stringify(Object.fromEntries(left)));
  else removeStored(getKey(storeId));
}
