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

/** Five years. */
export const MAX_DEBT_INSTALLMENTS = 60;
/** Fifty years. A file may state any number, and none may keep the device busy. */
export const LAST_INSTALLMENT_INDEX = 600;

interface LoanPlan extends LoanTerms {
  principal: unknown;
  totalInstallments: unknown;
  firstDueDate?: unknown;
  startIndex?: number;
  /** With `keepInstallmentAmount` each asks for this, whatever it takes to pay the loan off. */
  installmentAmount?: number;
  keepInstallmentAmount?: boolean;
  /** Those of the amounts that it draws. */
  decimals?: number;
}

/** Level installments, of which the last one takes what rounding has left. */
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
  const isKept = keepInstallmentAmount && installmentAmount > 0;
  const level = isKept
    ? installmentAmount
    : computeDebtInstallmentAmount({ ...terms, principal, remainingInstallments: count }, decimals);

  const schedule: DebtInstallment[] = [];
  let balance = withoutDust(toDebtAmount(principal));
  while (balance > 0 && schedule.length < count) {
    const index = Math.max(1, Math.round(startIndex)) + schedule.length;
    const interest = roundMoney(balance * rate, decimals);
    const insurance = computeInstallmentInsurance(
      balance,
      terms.insuranceMode,
      toDebtAmount(terms.monthlyInsurance),
      toDebtAmount(terms.insuranceRate),
      decimals,
    );
    const isLast = !isKept && schedule.length === count - 1;
    const capital = isLast ? balance : Math.min(balance, subtractAmount(level, interest + insurance));
    const asked = withoutDust(capital + interest + insurance);
    const balanceAfter = subtractAmount(balance, capital);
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

/** The 31st becomes the last day of a shorter month. */
export function addMonthsClamped(from: unknown = new Date(), months = 0): Date {
  const date = new Date(toValidDate(from));
  const day = date.getDate();
  date.setDate(1);
  date.setMonth(date.getMonth() + months);
  const lastDay = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate();
  date.setDate(Math.min(day, lastDay));
  return date;
}

/** Of a list that anybody's version, or a file, may have brought. */
export function normalizeInstallmentSchedule(list: unknown): DebtInstallment[] {
  return asArray(list)
    .filter(isRecord)
    .map((row, position) => {
      const stored = toDebtCount(row.index);
      const index = stored && stored <= LAST_INSTALLMENT_INDEX ? stored : position + 1;
      const isPaid = row.status === "paid";
      const amount = toDebtAmount(row.amount);
      const interest = toDebtAmount(row.interest);
      const insurance = toDebtAmount(row.insurance);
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

/** What an installment still asks for: parts of it may have been paid before. */
export function getInstallmentRest({ capital, interest, insurance, received }: DebtInstallment): PaymentSplit {
  return {
    capital: subtractAmount(capital, received?.capital ?? 0),
    interest: subtractAmount(interest, received?.interest ?? 0),
    insurance: subtractAmount(insurance, received?.insurance ?? 0),
  };
}

export const getInstallmentDue = (installment: DebtInstallment): number =>
  getSplitTotal(getInstallmentRest(installment));

export const getPendingInstallments = (schedule: unknown): DebtInstallment[] =>
  normalizeInstallmentSchedule(schedule).filter((row) => row.status === "pending");

export function countInstallmentStatus(schedule: unknown): { paid: number; pending: number; total: number } {
  const total = normalizeInstallmentSchedule(schedule).length;
  const pending = getPendingInstallments(schedule).length;
  return { paid: total - pending, pending, total };
}

/** Older records name their count otherwise. */
interface OlderCounts {
  termMonths?: unknown;
  installments?: unknown;
}

export function getStatedInstallments(record: DebtValues & OlderCounts): number {
  const { totalInstallments, termMonths, installments } = record;
  return toDebtCount(totalInstallments) || toDebtCount(termMonths) || toDebtCount(installments);
}

export function countDebtInstallments(
  record: DebtValues & OlderCounts,
  schedule: unknown = record.installmentSchedule,
): number {
  return Math.max(
    toDebtCount(record.originalTotalInstallments) || getStatedInstallments(record),
    toDebtCount(record.paidInstallments) + toDebtCount(record.remainingInstallments),
    normalizeInstallmentSchedule(schedule).length,
  );
}
