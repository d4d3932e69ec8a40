import { readLocalDb, writeLocalDb } from "../../../local-first/localTransaction";
import type { LocalTransaction } from "../../../local-first/localWork";
import { stampRecord } from "../../../local-first/recordStamps";
import type { FinanceDebtRecord } from "../records/debtRecord";

/**
 * A copy of a changed debt in the database. The browser writes the list of debts to the disk seconds later than the
 * database, which holds the money that a payment moved: without the copy, a power cut could keep the money and lose the
 * payment.
 */
export interface KeptDebt {
  storeId: string;
  id: string;
  /** Null for a debt that was deleted. */
  debt: FinanceDebtRecord | null;
  /** The version of the list that the copy belongs to. If the list on the disk is older, it has lost this change. */
  version: number;
}

const getPrefix = (storeId: string) => `kept-debt:${storeId}:`;
const getKey = ({ storeId, id }: KeptDebt) => getPrefix(storeId) + id;

export function keepDebts(transaction: LocalTransaction, debts: readonly KeptDebt[]): Promise<unknown> {
  return Promise.all(debts.map((value) => transaction.put("settings", stampRecord({ key: getKey(value), value }))));
}

export const readKeptDebts = (storeId: string): Promise<KeptDebt[]> =>
  readLocalDb(["settings"], (transaction) => listKeptDebts(transaction, storeId));

/** Called when a store leaves the device. */
export async function forgetKeptDebts(storeId: string): Promise<void> {
  await writeLocalDb(["settings"], async (transaction) => {
    const kept = await listKeptDebts(transaction, storeId);
    await Promise.all(kept.map((debt) => transaction.delete("settings", getKey(debt))));
  });
}

async function listKeptDebts(transaction: LocalTransaction, storeId: string): Promise<KeptDebt[]> {
  const prefix = getPrefix(storeId);
  const kept = await transaction.listBetween<{ value: KeptDebt }>("settings", prefix, `${prefix}\uffff`);
  return kept.map(({ value }) => value);
}
