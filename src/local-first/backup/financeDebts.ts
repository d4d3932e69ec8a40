import { isRecord } from "../../core/rules/cloudValues";
import { readStored, readStoredJson, removeStored, writeStored } from "../../core/runtime/deviceStorage";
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

/**
 * A browser stores some five million characters in all, and a gym with a hundred members adds a million a year: beyond this
 * length, the copy would take the room of the list itself and of everything else.
 */
const LONGEST_COPY = 1_000_000;

/** False where there is no room: the list from before stays, and nothing of the new one. */
export function saveFinanceDebts(storeId: string, debts: readonly object[]): boolean {
  const [key, copyKey] = [getFinanceDebtsKey(storeId), getRecoveryKey(storeId)];
  const text = JSON.stringify(debts);
  const present = readStoredJson(key);
  const isPresentFilled = Array.isArray(present) && present.length > 0;
  const copy = (isPresentFilled && readStored(key)) || (debts.length ? text : "");
  if (!writeStored(key, text) && !writeInPlaceOf(copyKey, key, text)) return false;
  if (copy.length > LONGEST_COPY) removeStored(copyKey);
  else if (copy) writeStored(copyKey, copy);
  return true;
}

/** Gives up what is stored under another key, but only if that makes enough room. */
function writeInPlaceOf(otherKey: string, key: string, text: string): boolean {
  const other = readStored(otherKey);
  if (other === null) return false;
  removeStored(otherKey);
  const isWritten = writeStored(key, text);
  if (!isWritten) writeStored(otherKey, other);
  return isWritten;
}
