import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/**
 * While a store is locked for a person, this device opens it at the choice of profiles, also after a restart and without a
 * network.
 */
export function isProfileSelectorLocked(uid: string, storeId: string): boolean {
  return Boolean(uid && storeId) && readStored(getLockKey(uid, storeId)) === "1";
}

export function setProfileSelectorLocked(uid: string, storeId: string, isLocked = true): void {
  if (!uid || !storeId) return;
  if (isLocked) writeStored(getLockKey(uid, storeId), "1");
  else removeStored(getLockKey(uid, storeId));
}

const getLockKey = (uid: string, storeId: string) => `velm-profile-locked-${uid}-${storeId}`;
