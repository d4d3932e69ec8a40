import type { StoreRecord } from "./accountRecords";
import { toLowerText } from "./text";

/** Archived stores keep their data, and nobody works in them. */
export function isStoreInUse({ archived, accountStoreStatus, storeStatus }: StoreRecord): boolean {
  return archived !== true && !["archived", "inactive"].includes(toLowerText(accountStoreStatus || storeStatus));
}
