import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { countSameEnds } from "../../core/rules/sameEnds";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isLayawayVoided } from "../../customers/credit/creditStatus";
import { getAdvanceWalletId } from "../../finance/wallets/financeMovements";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import { isDeletedTurnSale, readClosedTurnSales } from "../../finance/yearClose/turnSales";
import { getCustomOrderPaymentHistory } from "../../sales/customOrders/customOrderState";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

interface Turn {
  id: string;
  baseAmount?: unknown;
  /** `ClosedTurnSales`, where a year was closed meanwhile. */
  closedYearSales?: unknown;
}

/** Collections in which other devices may have added to a shift. */
export const TURN_COLLECTIONS = ["sales", "orders", "layaways"] as const;

/** The records from which a shift's money comes. */
export interface TurnRecords {
  storeSales: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
}

interface TurnCash {
  cashSales: number;
  /** Paid in cash for goods that are still to be made, or on store credit. */
  cashAdvances: number;
  /** Cards, transfers and whatever else isn't in the drawer. */
  otherSales: number;
  /** The cash that the drawer should hold. */
  expectedCash: number;
}

/** The money that a shift brought in. What was voided was paid back. */
export function getTurnCash(turn: Turn, { storeSales, orders, layaways }: TurnRecords): TurnCash {
  const { id, baseAmount } = turn;
  const closed = readClosedTurnSales({ ...turn });
  const own = sumSales(id, closed ? storeSales.filter((sale) => !isDeletedTurnSale(closed, sale)) : storeSales);
  const cashSales = withoutDust(own.cash + (closed?.cash ?? 0));
  const total = own.total + (closed?.total ?? 0);
  const cashAdvances = withoutDust(sumAdvances(id, orders).cash + sumCreditPayments(id, layaways, orders));
  return {
    cashSales,
    cashAdvances,
    otherSales: Math.max(0, withoutDust(total - cashSales)),
    expectedCash: withoutDust((Number(baseAmount) || 0) + cashSales + cashAdvances),
  };
}

interface Income {
  cash: number;
  total: number;
}

const sumSales = followIncome((turnId, sale) =>
  sale.shiftId === turnId && !isVoid(sale)
    ? { cash: getPaymentMethodAmount(sale, "Efectivo"), total: Number(sale.total) || 0 }
    : undefined,
);

const sumAdvances = followIncome((turnId, order) => {
  if (toFields(order.madeToOrderDownPayment).enabled !== true || isVoid(order)) return undefined;
  const payments = getCustomOrderPaymentHistory(order).filter(({ shiftId }) => shiftId === turnId);
  const total = payments.reduce((sum, { amount }) => sum + amount, 0);
  return { cash: total > 0 && getAdvanceWalletId(order) === cashWallet.id ? total : 0, total };
});

/** The payments on store credit. If one was cancelled without a network, only its order shows it. */
function sumCreditPayments(turnId: string, layaways: readonly StoreRow[], orders: readonly StoreRow[]): number {
  const credits = layaways.filter((layaway) => listCashPayments(layaway).some(({ shiftId }) => shiftId === turnId));
  if (credits.length === 0) return 0;
  const orderIds = new Set(credits.map(({ orderId }) => orderId));
  const orderStatuses = new Map(orders.filter(({ id }) => orderIds.has(id)).map(({ id, status }) => [id, status]));
  return credits
    .filter(({ status, orderId }) => !isLayawayVoided(status, orderStatuses.get(toText(orderId))))
    .flatMap(listCashPayments)
    .reduce((sum, { shiftId, amount }) => (shiftId === turnId ? sum + toAmount(amount) : sum), 0);
}

/** Older payments, and those outside of any turn, lie in no drawer. */
const listCashPayments = rememberPerRecord(({ payments }: StoreRow) =>
  asArray(payments)
    .map(toFields)
    .filter((payment) => payment.shiftId && getAdvanceWalletId(payment) === cashWallet.id),
);

/**
 * A store has ten thousands of sales, and the amount is on the screen all day: each record adds itself to what was known
 * before it. Only where the two lists differ are they looked at.
 */
function followIncome(read: (turnId: string, record: Fields) => Income | undefined) {
  const knownIncomes = new Map<string, { records: WeakRef<readonly StoreRow[]>; income: Income }>();

  const sum = (turnId: string, records: readonly StoreRow[]): Income => {
    const income = { cash: 0, total: 0 };
    for (const record of records) {
      const { cash, total } = read(turnId, record) ?? NOTHING;
      income.cash += cash;
      income.total += total;
    }
    return income;
  };

  const goOn = (turnId: string, income: Income, before: readonly StoreRow[], records: readonly StoreRow[]): Income => {
    const [start, end] = countSameEnds(before, records);
    const gone = sum(turnId, before.slice(start, before.length - end));
    const added = sum(turnId, records.slice(start, records.length - end));
    return { cash: income.cash - gone.cash + added.cash, total: income.total - gone.total + added.total };
  };

  return (turnId: string, records: readonly StoreRow[]): Income => {
    const known = knownIncomes.get(turnId);
    const before = known?.records.deref();
    if (known && before === records) return known.income;
    const income = known && before ? goOn(turnId, known.income, before, records) : sum(turnId, records);
    knownIncomes.set(turnId, { records: new WeakRef(records), income });
    return income;
  };
}

const NOTHING: Income = { cash: 0, total: 0 };
