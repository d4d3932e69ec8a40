import { getMoneyDecimals } from "../../../core/rules/money";
import { subtractAmount } from "../../../core/rules/recordAmounts";
import { toValidDate } from "../../../core/rules/text";
import {
  type DebtValues,
  getDebtCurrentBalance,
  getDebtInitialBalance,
  getDebtPrincipal,
  sumAmounts,
  toDebtCount,
} from "./debtAmounts";
import type { DebtInstallment, FinanceDebtRecord } from "./debtRecord";
import type { LoanTerms } from "./loanInterest";
import {
  addMonthsClamped,
  buildLoanSchedule,
  countDebtInstallments,
  getInstallmentRest,
  getPendingInstallments,
  LAST_INSTALLMENT_INDEX,
  normalizeInstallmentSchedule,
} from "./loanSchedule";
import { getPaymentCapital } from "./paymentSplit";

/**
 * Draws a schedule for a record that has none: what is owed, spread over the remaining installments. Those paid before
 * the debt was recorded come first, with capital and interest of 0, since nobody knows how they were split.
 */
export function buildDebtSchedule(record: DebtValues): DebtInstallment[] {
  if (record.installmentsEnabled === false) return [];
  const total = toDebtCount(record.totalInstallments);
  const paid = Math.min(total || LAST_INSTALLMENT_INDEX, toDebtCount(record.paidInstallments), LAST_INSTALLMENT_INDEX);
  const firstDueDate = record.nextDueDate || record.startDate || new Date();
  const pending = buildLoanSchedule({
    ...pickLoanTerms(record),
    principal: record.currentBalance ?? getDebtPrincipal(record),
    totalInstallments: Math.max(1, total ? total - paid : toDebtCount(record.remainingInstallments)),
    startIndex: paid + 1,
    firstDueDate,
  });
  const [next] = pending;
  if (!next) return [];
  const paidBefore = Array.from({ length: paid }, (_, position): DebtInstallment => {
    const index = position + 1;
    return {
      ...next,
      id: `installment-${index}`,
      index,
      status: "paid",
      dueDate: addMonthsClamped(firstDueDate, position - paid).toISOString(),
      capital: 0,
      interest: 0,
      insurance: 0,
      balanceAfter: next.balanceBefore,
    };
  });
  return [...paidBefore, ...pending];
}

const pickLoanTerms = ({ annualRate, rateType, insuranceMode, monthlyInsurance, insuranceRate }: LoanTerms) => ({
  annualRate,
  rateType,
  insuranceMode,
  monthlyInsurance,
  insuranceRate,
});

export function getDebtSchedule(record: DebtValues): DebtInstallment[] {
  if (record.installmentsEnabled === false) return [];
  const stored = normalizeInstallmentSchedule(record.installmentSchedule);
  return stored.length ? stored : buildDebtSchedule(record);
}

/** Pending installments, next one first. */
export const getUpcomingInstallments = (record: DebtValues): DebtInstallment[] =>
  getPendingInstallments(getDebtSchedule(record)).map((row, position) => ({ ...row, sequenceIndex: position + 1 }));

/**
 * The schedule as agreed, including what was added later. The interest summary compares it with what was actually paid.
 */
export const buildAgreedDebtSchedule = (record: FinanceDebtRecord): DebtInstallment[] =>
  drawFromStart(record, getDebtPrincipal(record), countDebtInstallments(record));

/** The schedule before the first payment and the first increase. */
export const buildPristineDebtSchedule = (record: FinanceDebtRecord): DebtInstallment[] =>
  drawFromStart(record, getDebtInitialBalance(record), record.originalTotalInstallments);

/**
 * Draws the schedule as if none of the record's payments had been made. Installments that were paid before the debt was
 * recorded stay paid.
 */
function drawFromStart(record: FinanceDebtRecord, principal: number, count: number): DebtInstallment[] {
  if (!record.installmentsEnabled) return [];
  const paymentIds = new Set(record.payments.map(({ id }) => id));
  const schedule = getDebtSchedule(record).map((row): DebtInstallment => {
    const isPaidBefore = row.status === "paid" && !paymentIds.has(row.paymentId);
    return isPaidBefore ? row : { ...row, status: "pending", paidAt: "", paymentId: "", received: undefined };
  });
  const paidBefore = schedule.length - getPendingInstallments(schedule).length;
  return rebuildPendingSchedule(schedule, record, {
    balance: subtractAmount(principal, getCapitalPaidBefore(record)),
    remainingCount: count - paidBefore,
  });
}

/**
 * What was paid off before the debt was recorded: the part that is no longer owed although no payment accounts for it.
 */
export function getCapitalPaidBefore(record: FinanceDebtRecord): number {
  const owed = getDebtCurrentBalance(record);
  return subtractAmount(getDebtPrincipal(record), owed + sumAmounts(record.payments, getPaymentCapital));
}

interface Redrawing {
  balance: number;
  remainingCount: number;
  /**
   * The installment to keep. If it doesn't pay off the balance in time, or is missing, the installments are calculated
   * anew.
   */
  installmentAmount?: number;
}

/** Spreads what is owed over new installments. Paid installments and partly paid ones stay as they are. */
export function rebuildPendingSchedule(
  schedule: readonly DebtInstallment[],
  record: DebtValues,
  { balance, remainingCount, installmentAmount = 0 }: Redrawing,
): DebtInstallment[] {
  const paid = schedule.filter((row) => row.status === "paid");
  if (balance <= 0) return paid;
  const begun = limitCapital(
    schedule.filter((row) => row.status === "pending" && row.received),
    balance,
  );
  const loan = {
    ...pickLoanTerms(record),
    principal: subtractAmount(
      balance,
      sumAmounts(begun, (row) => getInstallmentRest(row).capital),
    ),
    totalInstallments: Math.max(1, remainingCount - begun.length),
    decimals: getPlanDecimals(schedule[0]),
  };
  const kept = buildLoanSchedule({ ...loan, installmentAmount, keepInstallmentAmount: true });
  const drawn = kept.at(-1)?.balanceAfter ? buildLoanSchedule(loan) : kept;

  const taken = new Set([...paid, ...begun].map((row) => row.index));
  let index = 0;
  const placed = drawn.map((row) => {
    do index += 1;
    while (taken.has(index));
    return { ...row, id: `installment-${index}`, index, dueDate: getDueDate(record, schedule[0], index) };
  });
  return [...paid, ...begun, ...placed].sort((one, other) => one.index - other.index);
}

/**
 * A plan in whole amounts stays in whole amounts, even if the store later uses decimals: otherwise each payment would
 * leave a few cents open.
 */
const getPlanDecimals = (first: DebtInstallment | undefined): number =>
  first && [first.amount, first.interest, first.insurance].every(Number.isInteger) ? 0 : getMoneyDecimals();

/** When less is owed than the partly paid installments still ask for, the last of them are lowered or dropped. */
function limitCapital(begun: DebtInstallment[], balance: number): DebtInstallment[] {
  let left = balance;
  return begun.flatMap((row) => {
    const rest = getInstallmentRest(row);
    const isNeeded = left > 0;
    const excess = subtractAmount(rest.capital, left);
    left = subtractAmount(left, rest.capital);
    return isNeeded
      ? { ...row, amount: subtractAmount(row.amount, excess), capital: subtractAmount(row.capital, excess) }
      : [];
  });
}

/** Counts the months from the first agreed date, so that a debt due on the 31st returns to the 31st after February. */
function getDueDate(record: DebtValues, first: DebtInstallment | undefined, index: number): string {
  const agreed = toValidDate(record.nextDueDate || record.startDate || new Date());
  const start = first ? toValidDate(first.dueDate) : agreed;
  const monthsToFirst = (start.getFullYear() - agreed.getFullYear()) * 12 + start.getMonth() - agreed.getMonth();
  return addMonthsClamped(agreed, monthsToFirst + index - (first?.index ?? 1)).toISOString();
}
