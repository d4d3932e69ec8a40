import { isRecord } from "../../core/rules/cloudValues";
import { readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import type { LocalDbRecord } from "../localDatabase";

/** What the store owes lies beside the database, with a copy for the case that one of the two is lost. */
const getKey = (storeId: string) => `quorvi-finance-debts:${storeId || "default"}`;
const getRecoveryKey = (storeId: string) => `${getKey(storeId)}:recovery`;

export function readFinanceDebtsBackupSource(storeId: string): LocalDbRecord[] {
  const stored = readStoredJson(getKey(storeId));
  if (Array.isArray(stored)) return stored.filter(isRecord);
  const copy = readStoredJson(getRecoveryKey(storeId));
  if (!Array.isArray(copy)) return [];
  writeStored(getKey(storeId), JSON.stringify(copy));
  return copy.filter(isRecord);
}

/** The copy first: whatever happens in between, one of the two is whole. False where there is no room. */
export function saveFinanceDebts(storeId: string, debts: readonly LocalDbRecord[]): boolean {
  const text = JSON.stringify(debts);
  return writeStored(getRecoveryKey(storeId), text) && writeStored(getKey(storeId), text);
}
