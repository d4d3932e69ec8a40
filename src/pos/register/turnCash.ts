import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount, toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { countSameEnds } from "../../core/rules/sameEnds";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { isLayawayVoided } from "../../customers/credit/creditStatus";
import { getAdvanceWalletId, getWorkPaymentWalletId } from "../../finance/wallets/financeMovements";
import { cashWallet } from "../../finance/wallets/paymentWallets";
import {
  type Drawer,
  type DrawerTurn,
  isDeletedTurnSale,
  isGivenBack,
  readClosedTurnSales,
  settleChangedSale,
} from "../../finance/yearClose/turnSales";
import { getCustomOrderPaymentHistory } from "../../sales/customOrders/customOrderState";
import { listCashChanges } from "../../sales/records/cashChanges";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

interface Turn extends DrawerTurn {
  baseAmount?: unknown;
  /** `ClosedTurnSales`, where a year was closed meanwhile. */
  closedYearSales?: unknown;
}

/** Collections in which other devices may have added to a shift. */
export const TURN_COLLECTIONS = ["sales", "orders", "layaways"] as const;

/** The records from which a shift's money comes. */
export interface TurnRecords {
  storeSales: readonly StoreRow[];
  /** The voided ones too: their money may have been given back in a later turn. */
  allSales: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  /** All turns, for what an earlier one had taken. */
  shifts: readonly StoreRow[];
}

interface TurnCash {
  /**
   * Also what customers of an earlier turn paid in addition, when their sale was changed, and what guests of this one got
   * back from another turn.
   */
  cashSales: number;
  /** Paid in cash for goods that are still to be made, or on store credit. */
  cashAdvances: number;
  /**
   * Given back for what was voided or reduced after an earlier turn of the drawer had been counted with its money, or for
   * what a restaurant's guests had paid elsewhere.
   */
  cashRefunds: number;
  /** Cards, transfers and whatever else isn't in the drawer. */
  otherSales: number;
  /** The cash that the drawer should hold. */
  expectedCash: number;
}

/** What a turn brought in. The money of what was voided went back: where its turn was counted before, out of this one. */
export function getTurnCash(turn: Turn, { storeSales, allSales, orders, layaways, shifts }: TurnRecords): TurnCash {
  const drawer = { turn, shifts };
  const closed = readClosedTurnSales({ ...turn });
  const keep = (sales: readonly StoreRow[]) =>
    closed ? sales.filter((sale) => !isDeletedTurnSale(closed, sale)) : sales;
  const own = sumSales(drawer, keep(storeSales));
  const advances = sumAdvances(drawer, orders);
  const credits = sumCreditPayments(drawer, layaways, orders);
  const settled = settleChangedSales(drawer, keep(allSales));
  const cashSales = withoutDust(own.cash + settled.cash + (closed?.cash ?? 0));
  const total = own.total + settled.total + (closed?.total ?? 0);
  const cashAdvances = withoutDust(advances.cash + credits.cash);
  const returned = settled.refunds + (closed?.refunds ?? 0);
  const payments = sumReturnedPayments(drawer, layaways);
  const cashRefunds = withoutDust(returned + advances.refunds + credits.refunds + payments);
  return {
    cashSales,
    cashAdvances,
    cashRefunds,
    otherSales: Math.max(0, withoutDust(total - cashSales)),
    expectedCash: withoutDust(toNumber(turn.baseAmount) + cashSales + cashAdvances - cashRefunds),
  };
}

interface Income {
  cash: number;
  total: number;
  refunds: number;
}

/** What counts of money that a turn took for something: all of it, or that it went back. */
const countsIn = (drawer: Drawer, record: Fields, isVoided: boolean, shiftId: unknown): boolean =>
  isVoided ? isGivenBack(drawer, record, shiftId) : shiftId === drawer.turn.id;

const sumSales = followIncome(({ turn }, sale) =>
  sale.shiftId === turn.id && !isVoid(sale)
    ? { cash: getPaymentMethodAmount(sale, "Efectivo"), total: toNumber(sale.total), refunds: 0 }
    : undefined,
);

/** Hardly any sale was voided or changed. */
const settleChangedSales = followIncome((drawer, sale) =>
  sale.canceledAt || sale.cashChanges ? settleChangedSale(drawer, sale.shiftId, listCashChanges(sale)) : undefined,
);

const sumAdvances = followIncome((drawer, order) => {
  if (toFields(order.madeToOrderDownPayment).enabled !== true) return undefined;
  const isVoided = isVoid(order);
  const payments = getCustomOrderPaymentHistory(order).filter(({ shiftId }) =>
    countsIn(drawer, order, isVoided, shiftId),
  );
  const inDrawer = payments.filter((payment) => getWorkPaymentWalletId(payment, order) === cashWallet.id);
  const cash = inDrawer.reduce((total, { amount }) => total + amount, 0);
  return isVoided ? { ...NOTHING, refunds: cash } : { ...NOTHING, cash };
});

/** What was paid on store credit. Where it was cancelled without a network, only its order says so. */
function sumCreditPayments(
  drawer: Drawer,
  layaways: readonly StoreRow[],
  orders: readonly StoreRow[],
): Pick<Income, "cash" | "refunds"> {
  const credits = layaways.filter((layaway) =>
    listCashPayments(layaway).some(
      ({ shiftId }) => shiftId === drawer.turn.id || isGivenBack(drawer, layaway, shiftId),
    ),
  );
  if (credits.length === 0) return NOTHING;
  const orderIds = new Set(credits.map(({ orderId }) => orderId));
  const orderStatuses = new Map(orders.filter(({ id }) => orderIds.has(id)).map(({ id, status }) => [id, status]));
  const sum = { cash: 0, refunds: 0 };
  for (const layaway of credits) {
    const isVoided = isLayawayVoided(layaway.status, orderStatuses.get(toText(layaway.orderId)));
    const payments = listCashPayments(layaway).filter(({ shiftId }) => countsIn(drawer, layaway, isVoided, shiftId));
    sum[isVoided ? "refunds" : "cash"] += payments.reduce((total, { amount }) => total + toAmount(amount), 0);
  }
  return sum;
}

/** What was paid on store credit in an earlier turn, and taken back in this one. */
function sumReturnedPayments(drawer: Drawer, layaways: readonly StoreRow[]): number {
  return layaways
    .flatMap(listReturnedCash)
    .filter(({ returnedAt, shiftId }) => isGivenBack(drawer, { canceledAt: returnedAt }, shiftId))
    .reduce((total, { amount }) => total + toAmount(amount), 0);
}

/** Older payments, and those outside of any turn, lie in no drawer. */
const pickCashPayments = (payments: unknown) =>
  asArray(payments)
    .map(toFields)
    .filter((payment) => payment.shiftId && getAdvanceWalletId(payment) === cashWallet.id);

const listCashPayments = rememberPerRecord(({ payments }: StoreRow) => pickCashPayments(payments));
const listReturnedCash = rememberPerRecord(({ returnedPayments }: StoreRow) => pickCashPayments(returnedPayments));

/**
 * A store has ten thousands of sales, and the amount is on the screen all day: each record adds itself to what was known
 * before it. Only where the two lists differ are they looked at.
 */
function followIncome(read: (drawer: Drawer, record: Fields) => Income | undefined) {
  const knownIncomes = new Map<string, { records: WeakRef<readonly StoreRow[]>; drawer: Drawer; income: Income }>();

  const sum = (drawer: Drawer, records: readonly StoreRow[]): Income => {
    const income = { ...NOTHING };
    for (const record of records) {
      const { cash, total, refunds } = read(drawer, record) ?? NOTHING;
      income.cash += cash;
      income.total += total;
      income.refunds += refunds;
    }
    return income;
  };

  const goOn = (drawer: Drawer, income: Income, before: readonly StoreRow[], records: readonly StoreRow[]): Income => {
    const [start, end] = countSameEnds(before, records);
    const gone = sum(drawer, before.slice(start, before.length - end));
    const added = sum(drawer, records.slice(start, records.length - end));
    return {
      cash: income.cash - gone.cash + added.cash,
      total: income.total - gone.total + added.total,
      refunds: income.refunds - gone.refunds + added.refunds,
    };
  };

  return (drawer: Drawer, records: readonly StoreRow[]): Income => {
    const { turn, shifts } = drawer;
    const known = knownIncomes.get(turn.id);
    const isSameDrawer = known?.drawer.shifts === shifts && known.drawer.turn.endTime === turn.endTime;
    const before = isSameDrawer ? known.records.deref() : undefined;
    if (known && before === records) return known.income;
    const income = known && before ? goOn(drawer, known.income, before, records) : sum(drawer, records);
    knownIncomes.set(turn.id, { records: new WeakRef(records), drawer, income });
    return income;
  };
}

const NOTHING: Income = { cash: 0, total: 0, refunds: 0 };
