import { readStored, writeStored } from "../../core/runtime/deviceStorage";
import type { DeviceScope } from "../state/deviceScope";

/** What a person chose for a store on this device. */
const getKey = (name: string, identity: string, storeId: string) => `${name}-${identity}-${storeId}`;

/**
 * Reads a choice. Null also while nobody is signed in or no store is open. One that only an earlier version stored is
 * taken over.
 */
export function readDeviceChoice(name: string, { identity, uid, storeId }: DeviceScope): string | null {
  if (!identity || !storeId) return null;
  const chosen = readStored(getKey(name, identity, storeId));
  if (chosen !== null || !uid || uid === identity) return chosen;
  const earlier = readStored(getKey(name, uid, storeId));
  if (earlier !== null) writeStored(getKey(name, identity, storeId), earlier);
  return earlier;
}

export function keepDeviceChoice(name: string, { identity, storeId }: DeviceScope, value: string): void {
  if (identity && storeId) writeStored(getKey(name, identity, storeId), value);
}
