import { readLocalDb, writeLocalDb } from "../../../local-first/localTransaction";
import type { LocalTransaction } from "../../../local-first/localWork";
import { stampRecord } from "../../../local-first/recordStamps";
import type { FinanceDebtRecord } from "../records/debtRecord";

/**
 * A changed debt as the database has it. The browser writes the list of debts to the disk only some seconds later, and the
 * money that a payment moves at once: a power cut in between would keep the money and lose the payment.
 */
export interface KeptDebt {
  storeId: string;
  id: string;
  /** Null once it was deleted. */
  debt: FinanceDebtRecord | null;
  /** Of the list that it belongs to. The disk has lost a change of a later one than its own. */
  version: number;
}

const getPrefix = (storeId: string) => `kept-debt:${storeId}:`;
const getKey = ({ storeId, id }: KeptDebt) => getPrefix(storeId) + id;

export function keepDebts(transaction: LocalTransaction, debts: readonly KeptDebt[]): Promise<unknown> {
  return Promise.all(debts.map((value) => transaction.put("settings", stampRecord({ key: getKey(value), value }))));
}

export const readKeptDebts = (storeId: string): Promise<KeptDebt[]> =>
  readLocalDb(["settings"], (transaction) => listKeptDebts(transaction, storeId));

/** For a store that leaves the device. */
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
