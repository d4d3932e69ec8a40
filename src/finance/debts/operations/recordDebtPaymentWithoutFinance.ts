/*
 * Pays a debt in one step: the amount comes from the pending installment, the payment is applied
 * to the record as the book has it now, and registerDebtPayment saves the result and offers the
 * undo. No finance records are passed along.
 */
import type { DebtPanel } from "../debtPanel";
import { getDebtCurrentBalance } from "../records/debtAmounts";
import { applyDebtPayment } from "../records/debtPayments";
import type { DebtInstallment, DebtPaymentKind, FinanceDebtRecord } from "../records/debtRecord";
import { getDebtTotalDue } from "../records/interestSummary";
import { findDebt } from "./bookedDebts";
import { getAmountDue } from "./paymentFigures";
import { registerDebtPayment } from "./registerDebtPayment";

/** Registers an installment without asking anything, for debts that don't appear in the finances. */
export async function recordDebtPaymentWithoutFinance(
  panel: DebtPanel,
  { id }: FinanceDebtRecord,
  installment: DebtInstallment | null,
  kind: DebtPaymentKind = "installment",
  { prepareReceiptAfterSave = false } = {},
): Promise<boolean> {
  const record = findDebt(panel.book, id);
  if (!record) return false;
  const due = getAmountDue(record, installment) || getDebtCurrentBalance(record);
  // The last payment never exceeds what is owed: with an installment of 100 and a total due of 60,
  // it registers 60.
  const amount = Math.min(getDebtTotalDue(record), due);
  if (!amount) return false;
  const payment = { amount, installment, kind, overpayMode: kind, source: "none" } as const;
  const after = applyDebtPayment(record, payment, panel.shell.activeStoreId);
  return registerDebtPayment(panel, { before: record, after, finances: [], prepareReceiptAfterSave });
}
