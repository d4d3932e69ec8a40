import type { StoreCollection } from "../../core/rules/storeCollections";

/** What a person has deleted and the cloud still has. No list takes it back in when it is read again. */
const pendingDeleteKeys = new Set<string>();

const getPendingDeleteKey = (name: StoreCollection, id: string) => `${name}:${id}`;

export function setDeletionPending(name: StoreCollection, id: string, isPending: boolean): void {
  if (isPending) pendingDeleteKeys.add(getPendingDeleteKey(name, id));
  else pendingDeleteKeys.delete(getPendingDeleteKey(name, id));
}

export function isDeletionPending(name: StoreCollection, id: string): boolean {
  // Asked for each of ten thousands of rows, and hardly ever is there one.
  return pendingDeleteKeys.size > 0 && pendingDeleteKeys.has(getPendingDeleteKey(name, id));
}

export function countPendingDeletions(name: StoreCollection): number {
  return [...pendingDeleteKeys].filter((key) => key.startsWith(getPendingDeleteKey(name, ""))).length;
}

export const forgetPendingDeletions = () => pendingDeleteKeys.clear();
