import { writeLocalDb } from "../../../local-first/localTransaction";
import type { FinanceDebtRecord } from "../records/debtRecord";
import { commitFinanceDebts } from "./commitFinanceDebts";
import { noteListVersion, readListVersion, readLocalDebts } from "./debtStorage";
import { type KeptDebt, keepDebts, readKeptDebts } from "./keptDebts";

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

/** Restores changes that the list lost in a power cut. Runs once after each start. */
export function recoverDebts(storeId: string, isCloudOn: boolean): Promise<void> {
  const recovery =
    recoveries.get(storeId) ??
    recover(storeId, isCloudOn).catch((error) => console.warn("The copies of the debts can't be read:", error));
  recoveries.set(storeId, recovery);
  return recovery;
}

async function recover(storeId: string, isCloudOn: boolean): Promise<void> {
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
