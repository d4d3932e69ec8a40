import { readStored, removeStored, writeStored } from "../../core/runtime/deviceStorage";

/** Keys for the store that a person had open last. There are two, since older parts read the second. */
const keysOf = (uid: string) => [`velm-active-store-${uid}`, `quorvi-last-cached-store-${uid}`] as const;

export function readLastStoreId(uid: string): string {
  return (
    keysOf(uid)
      .map((key) => readStored(key))
      .find(Boolean) ?? ""
  );
}

export function rememberLastStore(uid: string, storeId: string): void {
  for (const key of keysOf(uid)) writeStored(key, storeId);
}

export function forgetLastStore(uid: string): void {
  for (const key of keysOf(uid)) removeStored(key);
}
