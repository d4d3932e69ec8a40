import { subtractAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { sumAmounts } from "./debtAmounts";
import type { DebtInstallment, DebtPayment, DebtPaymentKind, FinanceDebtRecord, PaymentSplit } from "./debtRecord";
import { rebuildPendingSchedule } from "./debtSchedules";
import { computeDebtInstallmentAmount } from "./loanInterest";
import { getInstallmentDue, getInstallmentRest, getSplitTotal, MAX_DEBT_INSTALLMENTS } from "./loanSchedule";
import { isCapitalMode } from "./paymentSplit";

/** What is owed at one moment, and the installments in which it is to be paid. */
export interface DebtPlan {
  /**
   * Negative when more was paid than is owed, as after an increase was taken back. A later increase uses that money up.
   */
  balance: number;
  schedule: readonly DebtInstallment[];
}

interface PaymentOrder {
  id: string;
  amount: number;
  kind: DebtPaymentKind;
  /** What happens with the part above the installment. */
  overpayMode: DebtPayment["mode"];
  /** Falls back to the first pending installment when this one isn't pending. */
  installmentIndex: number | "";
  appliedAt: string;
  /** Set for a payment that was booked earlier: its split stays, since its receipt and the finances already show it. */
  split: PaymentSplit | null;
}

/** What a payment did, as its record stores it. */
type BookedPayment = Required<
  Pick<
    DebtPayment,
    | "amount"
    | "scheduledAmount"
    | "overAmount"
    | "capital"
    | "capitalApplied"
    | "interest"
    | "interestApplied"
    | "insurance"
    | "insuranceApplied"
    | "balanceBefore"
    | "balanceAfter"
    | "paidInstallmentsApplied"
  >
>;

/**
 * Applies one payment to the plan. New payments come through here, and old ones again whenever an earlier one has
 * changed.
 */
export function bookPayment(
  record: FinanceDebtRecord,
  plan: DebtPlan,
  order: PaymentOrder,
): { plan: DebtPlan; booked: BookedPayment; target: DebtInstallment | undefined } {
  const { target, scheduledAmount, isForCapital, rows, amount } = placePayment(plan, order);
  const split = order.split ?? splitPayment(amount, rows);
  const balance = withoutDust(plan.balance - split.capital);
  const received = receivePayment(plan.schedule, rows, split, order);
  const remainingCount = listPending(received).length;
  // Older records can leave a balance after their last installment: new installments are drawn for it.
  const isRedrawn = isForCapital || balance <= 0 || !remainingCount;
  const installmentAmount = order.overpayMode === "capital_term" ? getLevelInstallment(record, plan.schedule) : 0;
  const schedule = isRedrawn
    ? rebuildPendingSchedule(received, record, { balance, remainingCount, installmentAmount })
    : received;

  const booked = {
    amount,
    scheduledAmount,
    overAmount: subtractAmount(amount, scheduledAmount),
    capital: split.capital,
    capitalApplied: split.capital,
    interest: split.interest,
    interestApplied: split.interest,
    insurance: split.insurance,
    insuranceApplied: split.insurance,
    balanceBefore: plan.balance,
    balanceAfter: balance,
    paidInstallmentsApplied: listPending(plan.schedule).length - remainingCount,
  };
  return { plan: { balance, schedule: record.installmentsEnabled ? schedule : [] }, booked, target };
}

const listPending = (schedule: readonly DebtInstallment[]): DebtInstallment[] =>
  schedule.filter((row) => row.status === "pending");

/** Determines which installments the money is for, and how much of it is accepted. */
function placePayment({ balance, schedule }: DebtPlan, order: PaymentOrder) {
  const pending = listPending(schedule);
  const target = pending.find((row) => row.index === order.installmentIndex) ?? pending[0];
  const scheduledAmount = target ? getInstallmentDue(target) : Math.max(0, balance);
  // A payment that was booked earlier has been received in full. Only a new one is limited to what is owed.
  const limit = (amount: number, rows: readonly DebtInstallment[]) =>
    order.split || balance <= 0 ? amount : Math.min(amount, getMostPayable(balance, rows));

  if (order.kind === "capital") {
    return { target, scheduledAmount, isForCapital: true, rows: [], amount: limit(order.amount, []) };
  }
  const amount = limit(order.amount, pending);
  if (target && amount > scheduledAmount && isCapitalMode(order.overpayMode)) {
    return { target, scheduledAmount, isForCapital: true, rows: [target], amount: limit(amount, [target]) };
  }
  return { target, scheduledAmount, isForCapital: false, rows: startWith(pending, target), amount };
}

/**
 * Adds to the debt. Simple debts then take longer at the same installment; loans with interest keep their length at a
 * higher one.
 */
export function bookIncrease(record: FinanceDebtRecord, plan: DebtPlan, amount: number): DebtPlan {
  const balance = withoutDust(plan.balance + amount);
  if (!record.installmentsEnabled) return { balance, schedule: [] };
  const isSimple = record.mode === "simple";
  const schedule = rebuildPendingSchedule(plan.schedule, record, {
    balance,
    remainingCount: isSimple ? MAX_DEBT_INSTALLMENTS : listPending(plan.schedule).length,
    installmentAmount: isSimple ? getLevelInstallment(record, plan.schedule) : 0,
  });
  return { balance, schedule };
}

/** The usual installment. The very last one may be a small rest, so the one before it is looked at as well. */
function getLevelInstallment(record: FinanceDebtRecord, schedule: readonly DebtInstallment[]): number {
  const pending = listPending(schedule);
  const telling = pending.length > 1 ? pending.slice(0, 1) : schedule.slice(-2);
  if (telling.length) return Math.max(...telling.map((row) => row.amount));
  const { initialBalance: principal, originalTotalInstallments: remainingInstallments } = record;
  return computeDebtInstallmentAmount({ ...record, principal, remainingInstallments, installmentAmount: 0 });
}

function getMostPayable(balance: number, rows: readonly DebtInstallment[]): number {
  const charges = sumAmounts(rows, (row) => getInstallmentDue(row) - getInstallmentRest(row).capital);
  return withoutDust(balance + charges);
}

/** Begins with the chosen installment. What is left after the last one goes to the earlier ones. */
function startWith(rows: readonly DebtInstallment[], first: DebtInstallment | undefined): DebtInstallment[] {
  const position = first ? rows.indexOf(first) : 0;
  return [...rows.slice(position), ...rows.slice(0, position)];
}

/**
 * Pays interest first, then insurance, then capital in each installment. What no installment asks for lowers the debt.
 */
function splitPayment(amount: number, rows: readonly DebtInstallment[]): PaymentSplit {
  const split = { capital: 0, interest: 0, insurance: 0 };
  let left = amount;
  for (const row of rows) {
    const rest = getInstallmentRest(row);
    for (const part of ["interest", "insurance", "capital"] as const) {
      const taken = Math.min(left, rest[part]);
      split[part] = withoutDust(split[part] + taken);
      left = subtractAmount(left, taken);
    }
  }
  return { ...split, capital: withoutDust(split.capital + left) };
}

/**
 * Distributes the money over the installments in the order of `rows`, and marks those as paid that ask for nothing
 * more.
 */
function receivePayment(
  schedule: readonly DebtInstallment[],
  rows: readonly DebtInstallment[],
  split: PaymentSplit,
  { id, appliedAt }: PaymentOrder,
): DebtInstallment[] {
  let left = split;
  const changed = new Map<DebtInstallment, DebtInstallment>();
  for (const row of rows) {
    const part = mapSplit(getInstallmentRest(row), (rest, name) => Math.min(rest, left[name]));
    if (!getSplitTotal(part)) continue;
    left = mapSplit(left, (amount, name) => subtractAmount(amount, part[name]));
    const received = mapSplit(part, (amount, name) => withoutDust(amount + (row.received?.[name] ?? 0)));
    const begun = { ...row, received };
    changed.set(
      row,
      getInstallmentDue(begun)
        ? begun
        : { ...row, received: undefined, status: "paid", paidAt: appliedAt, paymentId: id },
    );
  }
  return schedule.map((row) => changed.get(row) ?? row);
}

const mapSplit = (
  { capital, interest, insurance }: PaymentSplit,
  change: (amount: number, part: keyof PaymentSplit) => number,
): PaymentSplit => ({
  capital: change(capital, "capital"),
  interest: change(interest, "interest"),
  insurance: change(insurance, "insurance"),
});
