/*
 * Turns the typed form into a schedule of pending installments and sums it up. Free payments leave
 * early with zeros.
 */
import { sumAmounts, toDebtCount } from "../records/debtAmounts";
import type { DebtForm } from "../records/debtForms";
import { summarizeDebtInterest } from "../records/interestSummary";
import { computeDebtInstallmentAmount } from "../records/loanInterest";
import { buildLoanSchedule } from "../records/loanSchedule";

interface DebtPreview {
  installmentAmount: number;
  pendingCount: number;
  /** Null for free payments: without installments there is no interest. */
  interest: number | null;
  insurance: number;
  total: number;
}

/** Works out what the typed conditions amount to, before anything is saved. */
export function previewDebt(form: DebtForm): DebtPreview {
  const isCredit = form.mode === "credit";
  if (!isCredit && !form.installmentsEnabled) {
    return { installmentAmount: 0, pendingCount: 0, interest: null, insurance: 0, total: 0 };
  }
  // The principal is spread over what is still pending: 12 installments with 3 paid leave 9.
  const left = isCredit
    ? toDebtCount(form.totalInstallments) - toDebtCount(form.paidInstallments)
    : toDebtCount(form.remainingInstallments);
  // At least one installment, even when 12 of 12 are paid or the count is empty.
  const pendingCount = Math.max(1, left);
  const loan = { ...form, installmentAmount: isCredit ? 0 : form.installmentAmount };
  // A typed amount isn't passed on, so principal and count decide the rows.
  const rows = buildLoanSchedule({
    ...form,
    totalInstallments: pendingCount,
    installmentAmount: 0,
    firstDueDate: form.nextDueDate,
  });
  // With the same rows on both sides and no payments, this is the interest of the untouched plan.
  const interest = summarizeDebtInterest({ originalSchedule: rows, currentSchedule: rows, payments: [] });
  return {
    installmentAmount:
      rows[0]?.amount || computeDebtInstallmentAmount({ ...loan, remainingInstallments: pendingCount }),
    pendingCount,
    interest: interest.originalInterest,
    insurance: sumAmounts(rows, (row) => row.insurance),
    total: sumAmounts(rows, (row) => row.amount),
  };
}
