/*
 * Takes one increase out of a debt, saves the recalculated debt, and only then folds the row and
 * tells the person.
 */
import type { DebtPanel } from "../debtPanel";
import { findDebt, replaceDebt } from "../operations/bookedDebts";
import { applyBalanceAdjustments } from "../records/debtPayments";
import type { DebtBalanceAdjustment, FinanceDebtRecord } from "../records/debtRecord";

/** Recalculates the debt as if it had never been increased. Later payments remain. */
export function deleteBalanceAdjustment(
  { shell, book, show, windows }: DebtPanel,
  { id: debtId }: FinanceDebtRecord,
  { id: deletedId }: DebtBalanceAdjustment,
): void {
  // The book may hold a newer state than the row that was pressed.
  const record = findDebt(book, debtId);
  if (!record) return;
  const others = record.balanceAdjustments.filter(({ id }) => id !== deletedId);
  // If it isn't kept, the row stays unfolded.
  if (!replaceDebt(book, applyBalanceAdjustments(record, others, shell.activeStoreId))) return;
  show({ unfolded: { ...windows.unfolded, increaseId: "" } });
  shell.showNotification("Aumento de saldo eliminado.");
}
