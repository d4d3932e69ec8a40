/*
 * Adds an increase to a debt's balance or edits one, for the debt that the increase window names.
 * Both ways check the typed amount, build the adjustment and end in saveIncreases, which applies
 * the whole list to the record, stores it and only then closes the window.
 */
import { generateShortId } from "../../../core/rules/codes";
import type { DebtPanel } from "../debtPanel";
import { getDebtCurrentBalance, toDebtAmount } from "../records/debtAmounts";
import { applyBalanceAdjustments } from "../records/debtPayments";
import type { DebtBalanceAdjustment, FinanceDebtRecord } from "../records/debtRecord";
import { findDebt, getEditTime, replaceDebt } from "./bookedDebts";

interface TypedIncrease {
  amount: string;
  note: string;
}

/** Adds an increase. It doesn't appear in the finances. */
export function saveBalanceIncrease(panel: DebtPanel, typed: TypedIncrease): boolean {
  const record = findDebt(panel.book, panel.windows.increase?.debtId ?? "");
  const amount = toDebtAmount(typed.amount);
  // A typed zero is refused here as well, since it counts as no amount.
  if (!record || !amount) {
    panel.shell.showNotification("Ingresa un saldo valido.", "error");
    return false;
  }
  const now = new Date().toISOString();
  // Read before the increase is applied. With a balance of 200 and an increase of 50, the
  // adjustment keeps 200 as its balance before and 250 after.
  const balanceBefore = getDebtCurrentBalance(record);
  const increase: DebtBalanceAdjustment = {
    id: `balance-adjustment-${generateShortId()}`,
    amount,
    note: describeIncrease(record, typed),
    date: now,
    appliedAt: now,
    balanceBefore,
    balanceAfter: balanceBefore + amount,
  };
  const message = record.direction === "charge" ? "Saldo del cobro aumentado." : "Saldo de la deuda aumentado.";
  // The new increase goes in front, so the list runs from newest to oldest.
  return saveIncreases(panel, record, [increase, ...record.balanceAdjustments], { id: increase.id, message });
}

export function saveBalanceIncreaseEdit(panel: DebtPanel, typed: TypedIncrease): boolean {
  const { debtId = "", adjustment } = panel.windows.increase ?? {};
  const record = findDebt(panel.book, debtId);
  const amount = toDebtAmount(typed.amount);
  // The increase is taken from the stored record and not from the window, so one that is gone by
  // now is refused instead of being added again.
  const increase = record?.balanceAdjustments.find(({ id }) => id === adjustment?.id);
  if (!record || !increase || !amount) {
    panel.shell.showNotification("Ingresa un aumento valido.", "error");
    return false;
  }
  // The balance before stays as it was when the increase was made. Changing 50 to 80 on a balance
  // of 200 gives 280 after, whatever has been paid since.
  const changed: DebtBalanceAdjustment = {
    ...increase,
    amount,
    note: describeIncrease(record, typed),
    editedAt: getEditTime(increase),
    balanceAfter: increase.balanceBefore + amount,
  };
  const increases = record.balanceAdjustments.map((other) => (other.id === increase.id ? changed : other));
  return saveIncreases(panel, record, increases, { id: increase.id, message: "Aumento de saldo actualizado." });
}

const describeIncrease = ({ direction }: FinanceDebtRecord, { note }: TypedIncrease): string =>
  note.trim() || (direction === "charge" ? "Aumento de cobro" : "Aumento de deuda");

function saveIncreases(
  { shell, book, show, windows }: DebtPanel,
  record: FinanceDebtRecord,
  increases: readonly DebtBalanceAdjustment[],
  { id, message }: { id: string; message: string },
): boolean {
  // When the book doesn't take the record, the window stays open with what was typed.
  if (!replaceDebt(book, applyBalanceAdjustments(record, increases, shell.activeStoreId))) return false;
  show({ increase: null, unfolded: { ...windows.unfolded, increaseId: id } });
  shell.showNotification(message);
  return true;
}
