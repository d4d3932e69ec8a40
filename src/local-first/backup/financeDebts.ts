import { isRecord } from "../../core/rules/cloudValues";
import { readStored, readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { LocalDbRecord } from "../localDatabase";

/**
 * What the store owes lies beside the database, with a copy of what was there before the last change: a list that was
 * emptied or damaged by accident can be had back.
 */
export const getFinanceDebtsKey = (storeId: string) => `quorvi-finance-debts:${storeId.trim() || "default"}`;
const getRecoveryKey = (storeId: string) => `${getFinanceDebtsKey(storeId)}:recovery`;

export function readFinanceDebtsBackupSource(storeId: string): LocalDbRecord[] {
  const stored = readStoredJson(getFinanceDebtsKey(storeId));
  if (Array.isArray(stored)) return stored.filter(isRecord);
  const copy = readStoredJson(getRecoveryKey(storeId));
  if (!Array.isArray(copy)) return [];
  writeStored(getFinanceDebtsKey(storeId), JSON.stringify(copy));
  return copy.filter(isRecord);
}

/** False where there is no room: the list from before stays. */
export function saveFinanceDebts(storeId: string, debts: readonly object[]): boolean {
  const key = getFinanceDebtsKey(storeId);
  const text = JSON.stringify(debts);
  const present = readStoredJson(key);
  const isPresentFilled = Array.isArray(present) && present.length > 0;
  const copy = (isPresentFilled && readStored(key)) || (debts.length ? text : "");
  if (copy) writeStored(getRecoveryKey(storeId), copy);
  return writeStored(key, text);
}
