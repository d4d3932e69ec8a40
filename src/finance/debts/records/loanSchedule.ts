/*
 * Draws the installments of a loan, reads stored schedules and tells what is left to pay of them.
 * buildLoanSchedule carries the balance from row to row, so each month's interest depends on the
 * capital paid before it. The readers pass any list through normalizeInstallmentSchedule first, so
 * they work on rows that are sorted by index and either paid or pending. Partial payments are kept
 * in `received` and don't change the amounts of the row itself.
 */
import { isRecord } from "../../../core/rules/cloudValues";
import { getMoneyDecimals, roundMoney } from "../../../core/rules/money";
import { subtractAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { asArray, firstText, toText, toValidDate } from "../../../core/rules/text";
import { type DebtValues, toDebtAmount, toDebtCount } from "./debtAmounts";
import type { DebtInstallment, PaymentSplit } from "./debtRecord";
import {
  computeDebtInstallmentAmount,
  computeInstallmentInsurance,
  type LoanTerms,
  toMonthlyInterestRate,
} from "./loanInterest";

/** Five years of monthly installments. */
export const MAX_DEBT_INSTALLMENTS = 60;
/** Fifty years. An imported file can state any number, and a huge one would freeze the device. */
export const LAST_INSTALLMENT_INDEX = 600;

interface LoanPlan extends LoanTerms {
  principal: unknown;
  totalInstallments: unknown;
  firstDueDate?: unknown;
  /**
   * The index of the first row drawn; values below 1 count as 1.
   */
  startIndex?: number;
  /** With `keepInstallmentAmount` every installment is this one, however many it takes to pay off the loan. */
  installmentAmount?: number;
  keepInstallmentAmount?: boolean;
  /** The decimals of the amounts; the store's own when missing. */
  decimals?: number;
}

/** Draws level installments. The last one takes up what rounding has left over. */
export function buildLoanSchedule({
  principal,
  totalInstallments,
  firstDueDate,
  startIndex = 1,
  installmentAmount = 0,
  keepInstallmentAmount = false,
  decimals = getMoneyDecimals(),
  ...terms
}: LoanPlan): DebtInstallment[] {
  const count = Math.min(MAX_DEBT_INSTALLMENTS, toDebtCount(totalInstallments));
  const rate = toMonthlyInterestRate(terms.annualRate, terms.rateType);
  // Without an amount there is nothing to keep, and the level installment is calculated instead.
  const isKept = keepInstallmentAmount && installmentAmount > 0;
  const level = isKept
    ? installmentAmount
    : computeDebtInstallmentAmount({ ...terms, principal, remainingInstallments: count }, decimals);

  const schedule: DebtInstallment[] = [];
  let balance = withoutDust(toDebtAmount(principal));
  // Ends when the loan is paid off or the count is reached. Kept installments can therefore give
  // fewer rows, or leave a balance after the last one; a principal of 0 gives no rows.
  while (balance > 0 && schedule.length < count) {
    const index = Math.max(1, Math.round(startIndex)) + schedule.length;
    // Rounded each month on the balance that is left: 925,440 at 2 % is 18,508.8 and becomes
    // 18,509.
    const interest = roundMoney(balance * rate, decimals);
    const insurance = computeInstallmentInsurance(
      balance,
      terms.insuranceMode,
      toDebtAmount(terms.monthlyInsurance),
      toDebtAmount(terms.insuranceRate),
      decimals,
    );
    // Kept installments have no closing row, since their amount must not grow to clear the
    // balance.
    const isLast = !isKept && schedule.length === count - 1;
    // The last row takes the whole balance: 92,701 capital and 1,854 interest make 94,555 where
    // the others are 94,560. When interest and insurance exceed the level, the capital is 0 and
    // the balance stays as it was.
    const capital = isLast ? balance : Math.min(balance, subtractAmount(level, interest + insurance));
    const asked = withoutDust(capital + interest + insurance);
    const balanceAfter = subtractAmount(balance, capital);
    // Each due date is counted from the first one, so that a short February doesn't move later
    // dates to the 28th. A kept amount is a ceiling: with 15,000 kept and 20,000 interest, the row
    // asks for 15,000.
    schedule.push({
      id: `installment-${index}`,
      index,
      dueDate: addMonthsClamped(firstDueDate || new Date(), schedule.length).toISOString(),
      amount: isKept ? Math.min(level, asked) : asked,
      capital,
      interest,
      insurance,
      balanceBefore: balance,
      balanceAfter,
      status: "pending",
      paidAt: "",
      paymentId: "",
    });
    balance = balanceAfter;
  }
  return schedule;
}

/** Turns the 31st into the last day of a shorter month. */
export function addMonthsClamped(from: unknown = new Date(), months = 0): Date {
  // A new Date, so that the setters below don't change the one passed in.
  const date = new Date(toValidDate(from));
  const day = date.getDate();
  // Has to come before the month changes: January 31 plus one month would otherwise overflow into
  // March.
  date.setDate(1);
  date.setMonth(date.getMonth() + months);
  // Day 0 of the following month is the last day of this one.
  const lastDay = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();
  date.setDate(Math.min(day, lastDay));
  return date;
}

/** Reads a schedule that an older version or an imported file may have written. */
export function normalizeInstallmentSchedule(list: unknown): DebtInstallment[] {
  // Entries that aren't records go first and rows without an amount last, so a dropped row of 0
  // still counts in the positions that replace missing indexes.
  return asArray(list)
    .filter(isRecord)
    .map((row, position) => {
      const stored = toDebtCount(row.index);
      // An index of 0 or above the limit is replaced by the position, counted from 1.
      const index = stored && stored <= LAST_INSTALLMENT_INDEX ? stored : position + 1;
      // Any status other than "paid" counts as pending, "late" included.
      const isPaid = row.status === "paid";
      const amount = toDebtAmount(row.amount);
      const interest = toDebtAmount(row.interest);
      const insurance = toDebtAmount(row.insurance);
      // Only pending rows keep a partial payment; a paid one is settled as a whole.
      const received = isPaid ? undefined : normalizeReceived(row.received);
      return {
        id: firstText(row.id, `installment-${index}`),
        index,
        dueDate: toText(row.dueDate || new Date().toISOString()),
        amount,
        capital: toDebtAmount(row.capital ?? amount - interest - insurance),
        interest,
        insurance,
        balanceBefore: toDebtAmount(row.balanceBefore),
        balanceAfter: toDebtAmount(row.balanceAfter),
        status: isPaid ? ("paid" as const) : ("pending" as const),
        paidAt: isPaid ? toText(row.paidAt) : "",
        paymentId: isPaid ? toText(row.paymentId) : "",
        ...(received && { received }),
      };
    })
    .filter((row) => row.amount > 0)
    .sort((one, other) => one.index - other.index);
}

/**
 * Gives undefined when nothing was received, so that the row carries no `received` key at all.
 */
function normalizeReceived(received: unknown): PaymentSplit | undefined {
  if (!isRecord(received)) return undefined;
  const { capital, interest, insurance } = received;
  const split = {
    capital: toDebtAmount(capital),
    interest: toDebtAmount(interest),
    insurance: toDebtAmount(insurance),
  };
  return getSplitTotal(split) ? split : undefined;
}

export const getSplitTotal = (split: PaymentSplit): number =>
  withoutDust(split.capital + split.interest + split.insurance);

/** What is left to pay of an installment that may have been paid in part. */
export function getInstallmentRest({ capital, interest, insurance, received }: DebtInstallment): PaymentSplit {
  // Each share is reduced by its own part: of 74,560 capital with 10,000 received, 64,560 is left,
  // while the interest is untouched. A share doesn't go below 0.
  return {
    capital: subtractAmount(capital, received?.capital ?? 0),
    interest: subtractAmount(interest, received?.interest ?? 0),
    insurance: subtractAmount(insurance, received?.insurance ?? 0),
  };
}

export const getInstallmentDue = (installment: DebtInstallment): number =>
  getSplitTotal(getInstallmentRest(installment));

/**
 * Sorted by index, so the first row is the next one to pay.
 */
export const getPendingInstallments = (schedule: unknown): DebtInstallment[] =>
  normalizeInstallmentSchedule(schedule).filter((row) => row.status === "pending");

export function countInstallmentStatus(schedule: unknown): { paid: number; pending: number; total: number } {
  const total = normalizeInstallmentSchedule(schedule).length;
  const pending = getPendingInstallments(schedule).length;
  // The subtraction holds because normalized rows have just these two states.
  return { paid: total - pending, pending, total };
}

/** The names that older records use for these counts. */
interface OlderCounts {
  termMonths?: unknown;
  installments?: unknown;
}

export function getStatedInstallments(record: DebtValues & OlderCounts): number {
  const { totalInstallments, termMonths, installments } = record;
  // A count of 0 is passed over like a missing one.
  return toDebtCount(totalInstallments) || toDebtCount(termMonths) || toDebtCount(installments);
}

export function countDebtInstallments(
  record: DebtValues & OlderCounts,
  schedule: unknown = record.installmentSchedule,
): number {
  // The sources can disagree, and the largest wins: 12 stated, 3 paid and 10 remaining give 13. No
  // row of the schedule can then lie outside the total.
  return Math.max(
    toDebtCount(record.originalTotalInstallments) || getStatedInstallments(record),
    toDebtCount(record.paidInstallments) + toDebtCount(record.remainingInstallments),
    normalizeInstallmentSchedule(schedule).length,
  );
}
