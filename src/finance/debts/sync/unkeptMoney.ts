import { readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import type { FinanceRecord } from "../../records/financeRecord";

/**
 * What payments move in the finances, noted beside the list of debts until the database keeps it. If the page ends in
 * between, the next start finds here what the list has and the finances lack.
 */
const getKey = (storeId: string) => `quorvi-finance-debts-money:${storeId.trim() || "default"}`;

export const readUnkeptMoney = (storeId: string): readonly FinanceRecord[] =>
  (readStoredJson(getKey(storeId)) as FinanceRecord[] | undefined) ?? [];

/** Returns false when the device has no room. */
export const noteUnkeptMoney = (storeId: string, money: readonly FinanceRecord[]): boolean =>
  money.length === 0 || writeStored(getKey(storeId), JSON.stringify([...readUnkeptMoney(storeId), ...money]));

export function forgetUnkeptMoney(storeId: string, money: readonly FinanceRecord[]): void {
  const noted = readUnkeptMoney(storeId);
  const ids = new Set(money.map(({ id }) => id));
  const rest = noted.filter(({ id }) => !ids.has(id));
  if (!rest.length) removeStored(getKey(storeId));
  else if (rest.length < noted.length) writeStored(getKey(storeId), JSON.stringify(rest));
}
