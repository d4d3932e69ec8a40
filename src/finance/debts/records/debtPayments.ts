import { generateShortId } from "../../../core/rules/codes";
import { subtractAmount, withoutDust } from "../../../core/rules/recordAmounts";
import { toValidDate } from "../../../core/rules/text";
import { getDebtCurrentBalance, getDebtInitialBalance, sumAmounts, toDebtAmount } from "./debtAmounts";
import { bookIncrease, bookPayment, type DebtPlan } from "./debtPlan";
import type {
  DebtBalanceAdjustment,
  DebtInstallment,
  DebtPayment,
  DebtPaymentKind,
  FinanceDebtRecord,
} from "./debtRecord";
import { buildPristineDebtSchedule, getCapitalPaidBefore, getDebtSchedule } from "./debtSchedules";
import { normalizeFinanceDebt } from "./normalizeFinanceDebt";
import { getStoredSplit, isCapitalMode } from "./paymentSplit";

interface NewPayment {
  amount: number;
  /** The installment to pay; the next pending one when missing. */
  installment?: DebtInstallment | null;
  kind?: DebtPaymentKind;
  /** The balance in the finances that the money leaves or enters. */
  source?: string;
  overpayMode?: DebtPayment["mode"];
  paymentId?: string;
}

/**
 * Returns the record with the payment on top of its list. The payment may be smaller than the offered amount, since
 * nobody pays more than is owed.
 */
export function applyDebtPayment(
  record: FinanceDebtRecord,
  {
    amount,
    installment = null,
    kind = "installment",
    source = "none",
    overpayMode = "chain",
    paymentId = `payment-${generateShortId()}`,
  }: NewPayment,
  storeId: string,
): FinanceDebtRecord {
  const now = new Date().toISOString();
  const { plan, booked, target } = bookPayment(
    record,
    { balance: getDebtCurrentBalance(record), schedule: getDebtSchedule(record) },
    {
      id: paymentId,
      amount: toDebtAmount(amount),
      kind,
      overpayMode,
      appliedAt: now,
      split: null,
      installmentIndex: installment?.index ?? "",
    },
  );
  const mode = kind === "capital" || booked.overAmount ? overpayMode : kind;
  const payment: DebtPayment = {
    id: paymentId,
    source,
    kind,
    mode,
    ...booked,
    overpayTarget: getOverpayTarget(mode, booked.overAmount),
    note: getPaymentNote(record, kind === "capital" || isCapitalMode(mode)),
    date: now,
    appliedAt: now,
    installmentIndex: target?.index ?? "",
    dueDate: target?.dueDate ?? "",
  };
  return finishDebt(record, plan, { payments: [payment, ...record.payments] }, storeId);
}

function getOverpayTarget(mode: DebtPayment["mode"], overAmount: number): DebtPayment["overpayTarget"] {
  if (isCapitalMode(mode)) return "capital";
  return mode === "chain" && overAmount > 0 ? "next_installment" : "";
}

function getPaymentNote({ direction, installmentsEnabled }: FinanceDebtRecord, isForCapital: boolean): string {
  const isCharge = direction === "charge";
  if (!installmentsEnabled) return isCharge ? "Abono libre recibido" : "Abono libre";
  if (isForCapital) return isCharge ? "Cobro recibido con abono a capital" : "Pago con abono a capital";
  return isCharge ? "Cobro recibido" : "Pago de cuota";
}

/**
 * Recalculates the record after a payment was removed or changed. Give it the record with its old payments: they tell
 * what had been paid before the first of them.
 */
export const replayDebtPayments = (
  record: FinanceDebtRecord,
  payments: readonly DebtPayment[],
  storeId: string,
): FinanceDebtRecord => replayDebt(record, payments, record.balanceAdjustments, storeId);

/** Recalculates the record after an increase was added, removed or changed. Give it all increases. */
export const applyBalanceAdjustments = (
  record: FinanceDebtRecord,
  adjustments: readonly DebtBalanceAdjustment[],
  storeId: string,
): FinanceDebtRecord =>
  replayDebt(
    record,
    record.payments,
    adjustments.filter(({ id, amount }) => id && amount > 0),
    storeId,
  );

/** Starts from the agreed plan and applies all movements by date. */
function replayDebt(
  record: FinanceDebtRecord,
  payments: readonly DebtPayment[],
  adjustments: readonly DebtBalanceAdjustment[],
  storeId: string,
): FinanceDebtRecord {
  let plan: DebtPlan = {
    balance: subtractAmount(getDebtInitialBalance(record), getCapitalPaidBefore(record)),
    schedule: buildPristineDebtSchedule(record),
  };
  const replayPayment = (payment: DebtPayment): DebtPayment => {
    const next = bookPayment(record, plan, {
      ...payment,
      overpayMode: payment.mode,
      split: getStoredSplit(payment),
    });
    plan = next.plan;
    return { ...payment, ...next.booked };
  };
  const replayIncrease = (adjustment: DebtBalanceAdjustment): DebtBalanceAdjustment => {
    const balanceBefore = plan.balance;
    plan = bookIncrease(record, plan, adjustment.amount);
    return { ...adjustment, balanceBefore, balanceAfter: plan.balance };
  };

  const replayed = { payments: [] as DebtPayment[], balanceAdjustments: [] as DebtBalanceAdjustment[] };
  const movements = [
    ...payments.map((payment) => ({
      at: getMovementTime(payment),
      replay: () => replayed.payments.unshift(replayPayment(payment)),
    })),
    ...adjustments.map((adjustment) => ({
      at: getMovementTime(adjustment),
      replay: () => replayed.balanceAdjustments.unshift(replayIncrease(adjustment)),
    })),
  ];
  // Reversed first, since the lists begin with the newest movement: that keeps the order of two with the same time.
  for (const movement of movements.reverse().sort((one, other) => one.at - other.at)) movement.replay();

  const principal = withoutDust(getDebtInitialBalance(record) + sumAmounts(adjustments, ({ amount }) => amount));
  return finishDebt(record, plan, { ...replayed, principal }, storeId);
}

const getMovementTime = ({ appliedAt, date }: DebtPayment | DebtBalanceAdjustment): number =>
  toValidDate(appliedAt || date).getTime();

function finishDebt(
  record: FinanceDebtRecord,
  { balance, schedule }: DebtPlan,
  changes: Partial<FinanceDebtRecord>,
  storeId: string,
): FinanceDebtRecord {
  return normalizeFinanceDebt(
    {
      ...record,
      ...changes,
      currentBalance: balance,
      installmentSchedule: schedule,
      updatedAt: new Date().toISOString(),
      totalInstallments: record.originalTotalInstallments,
      remainingInstallments: 0,
      paidInstallments: 0,
    },
    storeId,
  );
}
