/*
 * Adds up the interest of a debt as scheduled, paid and still pending, and works out the total due
 * and what paying ahead has saved. Pending sums run through getPendingInstallments and
 * getInstallmentRest, so a partly paid installment counts with its rest alone.
 * summarizeDebtInterest takes plain schedules and payments; getDebtInterestSummary feeds it those
 * of a stored record.
 */
import { subtractAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { type DebtValues, getDebtCurrentBalance, sumAmounts } from "./debtAmounts";
import type { DebtInstallment, DebtPayment, FinanceDebtRecord } from "./debtRecord";
import { buildAgreedDebtSchedule, getDebtSchedule } from "./debtSchedules";
import { getInstallmentRest, getPendingInstallments } from "./loanSchedule";
import { getPaymentInterest, isCapitalPayment } from "./paymentSplit";

export const getScheduledInterestTotal = (record: DebtValues): number =>
  sumAmounts(getDebtSchedule(record), (row) => row.interest);

export const getPaidInterestTotal = ({ payments }: Pick<FinanceDebtRecord, "payments">): number =>
  sumAmounts(payments, getPaymentInterest);

/**
 * Of an installment with 20,000 interest and 5,000 already received, 15,000 still counts.
 */
export const getPendingInterest = (schedule: readonly DebtInstallment[]): number =>
  sumAmounts(getPendingInstallments(schedule), (row) => getInstallmentRest(row).interest);

/**
 * Leaves the capital out, because getDebtTotalDue adds this sum to the current balance, which
 * already holds it.
 */
function getPendingInterestAndInsurance(record: DebtValues): number {
  const rests = getPendingInstallments(getDebtSchedule(record)).map(getInstallmentRest);
  return sumAmounts(rests, ({ interest, insurance }) => interest + insurance);
}

/** The most that can be paid in installments. For a payment towards the capital it is the current balance. */
export const getDebtTotalDue = (record: DebtValues): number =>
  withoutDust(getDebtCurrentBalance(record) + getPendingInterestAndInsurance(record));

interface DebtInterestSummary {
  applicable: boolean;
  /** The interest if nothing had been paid ahead. */
  originalInterest: number;
  paidInterest: number;
  pendingInterest: number;
  estimatedInterest: number;
  /**
   * Stays 0 until a payment has gone towards the capital.
   */
  savedInterest: number;
}

interface InterestSource {
  /**
   * Counts as true when missing.
   */
  installmentsEnabled?: boolean;
  originalSchedule: readonly DebtInstallment[];
  currentSchedule: readonly DebtInstallment[];
  payments: readonly DebtPayment[];
}

export function summarizeDebtInterest({
  installmentsEnabled = true,
  originalSchedule,
  currentSchedule,
  payments,
}: InterestSource): DebtInterestSummary {
  if (!installmentsEnabled) {
    return {
      applicable: false,
      originalInterest: 0,
      paidInterest: 0,
      pendingInterest: 0,
      estimatedInterest: 0,
      savedInterest: 0,
    };
  }
  const originalInterest = sumAmounts(originalSchedule, (row) => row.interest);
  const recorded = sumAmounts(payments, getPaymentInterest);
  // A recorded interest of 0 is still a record; just a missing one makes the payment incomplete.
  const isRecorded = ({ interestApplied, interest }: DebtPayment) => (interestApplied ?? interest) !== undefined;
  const paidRows = currentSchedule.filter((row) => row.status === "paid");
  // The payments alone decide when each one states its interest. Otherwise the larger sum wins:
  // with 20,000 recorded and two paid rows of 20,000 and 18,509, the result is 38,509. The length
  // check matters because `every` is true for an empty list, which would turn paid rows without
  // payments into 0.
  const paidInterest =
    payments.length && payments.every(isRecorded)
      ? recorded
      : Math.max(
          recorded,
          sumAmounts(paidRows, (row) => row.interest),
        );
  const pendingInterest = getPendingInterest(currentSchedule);
  const estimatedInterest = withoutDust(paidInterest + pendingInterest);
  // Without a payment ahead, a gap between the two schedules isn't reported as a saving.
  const hasPaidAhead = payments.some(
    (payment) => isCapitalPayment(payment) && (payment.capitalApplied ?? payment.capital ?? 0) > 0,
  );
  return {
    applicable: true,
    originalInterest,
    paidInterest,
    pendingInterest,
    estimatedInterest,
    savedInterest: hasPaidAhead ? subtractAmount(originalInterest, estimatedInterest) : 0,
  };
}

/**
 * The agreed schedule gives the interest to compare with, the current one what is paid and
 * pending.
 */
export const getDebtInterestSummary = (record: FinanceDebtRecord): DebtInterestSummary =>
  summarizeDebtInterest({
    installmentsEnabled: record.installmentsEnabled,
    originalSchedule: buildAgreedDebtSchedule(record),
    currentSchedule: getDebtSchedule(record),
    payments: record.payments,
  });
