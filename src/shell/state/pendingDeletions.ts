import type { StoreCollection } from "../../core/rules/storeCollections";

/** Records that a person has deleted and the cloud still has. They stay out of lists that are read again. */
const pendingDeleteKeys = new Set<string>();

const getPendingDeleteKey = (name: StoreCollection, id: string) => `${name}:${id}`;

export function setDeletionPending(name: StoreCollection, id: string, isPending: boolean): void {
  if (isPending) pendingDeleteKeys.add(getPendingDeleteKey(name, id));
  else pendingDeleteKeys.delete(getPendingDeleteKey(name, id));
}

export function isDeletionPending(name: StoreCollection, id: string): boolean {
  // This is asked for each of tens of thousands of rows, and there is hardly ever a deletion.
  return pendingDeleteKeys.size > 0 && pendingDeleteKeys.has(getPendingDeleteKey(name, id));
}

export function countPendingDeletions(name: StoreCollection): number {
  return [...pendingDeleteKeys].filter((key) => key.startsWith(getPendingDeleteKey(name, ""))).length;
}

export const forgetPendingDeletions = () => pendingDeleteKeys.clear();
