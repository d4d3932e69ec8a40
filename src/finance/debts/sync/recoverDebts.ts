import { toText } from "../../../core/rules/text";
import { readLocalDb, writeLocalDb } from "../../../local-first/localTransaction";
import type { FinanceChanges } from "../../records/financeRecord";
import { findPaymentFinanceRecords } from "../operations/paymentFinances";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { commitFinanceDebts } from "./commitFinanceDebts";
import { noteListVersion, readListVersion, readLocalDebts } from "./debtStorage";
import { type KeptDebt, keepDebts, readKeptDebts } from "./keptDebts";
import { forgetUnkeptMoney, readUnkeptMoney } from "./unkeptMoney";

/** Copies these debts from the list, for the transaction that saves what changes with them. */
export function copyDebts(storeId: string, ids: readonly string[]): KeptDebt[] {
  const debts = new Map(readLocalDebts(storeId).map((debt) => [debt.id, debt]));
  const version = readListVersion(storeId);
  return ids.map((id) => ({ storeId, id, debt: debts.get(id) ?? null, version }));
}

/** For changes that move no money. If it fails, the list still reaches the disk some seconds later. */
export async function keepChangedDebts(storeId: string, before: readonly FinanceDebtRecord[]): Promise<void> {
  const after = readLocalDebts(storeId);
  const ids = new Set(after.map(({ id }) => id));
  const changed = after.filter((debt) => !before.includes(debt));
  const deleted = before.filter(({ id }) => !ids.has(id));
  const copies = copyDebts(
    storeId,
    [...changed, ...deleted].map(({ id }) => id),
  );
  await writeLocalDb(["settings"], (transaction) => keepDebts(transaction, copies)).catch((error) =>
    console.warn("The database has no copies of the changed debts:", error),
  );
}

const recoveries = new Map<string, Promise<void>>();

type KeepDebtMoney = (storeId: string, debtIds: readonly string[], money: FinanceChanges) => Promise<void>;

/**
 * Restores changes that the list lost in a power cut, and the money of payments whose page ended before that was kept.
 * Runs once after each start.
 */
export function recoverDebts(storeId: string, isCloudOn: boolean, keepDebtMoney: KeepDebtMoney): Promise<void> {
  const recovery =
    recoveries.get(storeId) ??
    recoverList(storeId, isCloudOn)
      .then(() => recoverMoney(storeId, keepDebtMoney))
      .catch((error) => console.warn("What the debts lack can't be restored:", error));
  recoveries.set(storeId, recovery);
  return recovery;
}

async function recoverList(storeId: string, isCloudOn: boolean): Promise<void> {
  const kept = await readKeptDebts(storeId);
  const known = readListVersion(storeId);
  const lost = kept.filter(({ version }) => version > known);
  if (!lost.length) return;
  const lostIds = new Set(lost.map(({ id }) => id));
  const others = readLocalDebts(storeId).filter(({ id }) => !lostIds.has(id));
  const debts = [...lost.flatMap(({ debt }) => debt ?? []), ...others];
  if (!commitFinanceDebts(storeId, debts, { isCloudOn })) return;
  noteListVersion(storeId, Math.max(...lost.map(({ version }) => version)) + 1);
}

/** A payment that was taken back since, or refused, moves nothing. */
async function recoverMoney(storeId: string, keepDebtMoney: KeepDebtMoney): Promise<void> {
  const noted = readUnkeptMoney(storeId);
  if (!noted.length) return;
  const paid = readLocalDebts(storeId).flatMap((debt) =>
    debt.payments.flatMap((payment) => findPaymentFinanceRecords(noted, debt, payment)),
  );
  const held = await readLocalDb(["finances"], (transaction) =>
    Promise.all(paid.map(({ id }) => transaction.get("finances", id))),
  );
  const saved = paid.filter((_, place) => !held[place]);
  const debtIds = new Set(saved.map(({ debtId, chargeId }) => toText(debtId || chargeId)));
  if (saved.length) await keepDebtMoney(storeId, [...debtIds], { saved, removed: [] });
  forgetUnkeptMoney(storeId, noted);
}
