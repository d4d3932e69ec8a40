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
 * What is owed, in as many installments as are left. Those paid before the record began come first: how they were split
 * isn't known, so they carry neither capital nor interest.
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

/** The next one first. */
export const getUpcomingInstallments = (record: DebtValues): DebtInstallment[] =>
  getPendingInstallments(getDebtSchedule(record)).map((row, position) => ({ ...row, sequenceIndex: position + 1 }));

/** As agreed on, also for what was added since: with it compares what the interest comes to. */
export const buildAgreedDebtSchedule = (record: FinanceDebtRecord): DebtInstallment[] =>
  drawFromStart(record, getDebtPrincipal(record), countDebtInstallments(record));

/** As it was before the first payment and the first increase. */
export const buildPristineDebtSchedule = (record: FinanceDebtRecord): DebtInstallment[] =>
  drawFromStart(record, getDebtInitialBalance(record), record.originalTotalInstallments);

/** Installments that none of the record's payments has paid stay paid: that was before the record began. */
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

/** What is no longer owed, although no payment of the record says so. */
export function getCapitalPaidBefore(record: FinanceDebtRecord): number {
  const owed = getDebtCurrentBalance(record);
  return subtractAmount(getDebtPrincipal(record), owed + sumAmounts(record.payments, getPaymentCapital));
}

interface Redrawing {
  balance: number;
  remainingCount: number;
  /** Kept where it pays the balance off; else, and without it, the installments are computed anew. */
  installmentAmount?: number;
}

/** Paid installments stay, and so do begun ones, as they were agreed on. What else is owed is spread anew. */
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
 * A plan that was drawn in whole amounts stays so, also once the store's money has decimals: else its payments would leave a few cents
 * of each installment.
 */
const getPlanDecimals = (first: DebtInstallment | undefined): number =>
  first && [first.amount, first.interest, first.insurance].every(Number.isInteger) ? 0 : getMoneyDecimals();

/** Where less is owed than begun installments still ask for, the last of them ask for less, or not at all. */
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

/** Counted from the day first agreed on: after a February the 31st returns. */
function getDueDate(record: DebtValues, first: DebtInstallment | undefined, index: number): string {
  const agreed = toValidDate(record.nextDueDate || record.startDate || new Date());
  const start = first ? toValidDate(first.dueDate) : agreed;
  const monthsToFirst = (start.getFullYear() - agreed.getFullYear()) * 12 + start.getMonth() - agreed.getMonth();
  return addMonthsClamped(agreed, monthsToFirst + index - (first?.index ?? 1)).toISOString();
}
