import { isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { createTally } from "../../core/runtime/followedList";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import { workAtOnce } from "../../core/runtime/slices";
import type { FinanceRecord } from "../records/financeRecord";
import { addUp, isDeletedTurnMoney, isDeletedTurnSale, mapParts, readClosedTurnSales } from "../yearClose/turnSales";
import { countPayments, type Drawer, type TurnIncome } from "./cashMoves";
import { listAdvances, listCreditPayments, listSalePayments, listShopPayments } from "./payments";

/** Collections in which other devices may have added to a shift. */
export const TURN_COLLECTIONS = ["sales", "orders", "layaways", "finances"] as const;

/** The records from which a shift's money comes. */
export interface TurnRecords {
  storeSales: readonly StoreRow[];
  /** The voided ones too: their money may have been given back in a later turn. */
  allSales: readonly StoreRow[];
  orders: readonly StoreRow[];
  layaways: readonly StoreRow[];
  storeFinances: readonly FinanceRecord[];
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
  /** Paid for the same by card or transfer. */
  otherAdvances: number;
  /**
   * Given back for what was voided or reduced after an earlier turn had been counted with its money, or for what a restaurant's
   * guests had paid elsewhere.
   */
  cashRefunds: number;
  /** The shop's own money that was put into the drawer. */
  paidIn: number;
  /** Paid to suppliers, couriers and lenders, or taken out by somebody. */
  paidOut: number;
  /** Cards, transfers and whatever else isn't in the drawer. */
  otherSales: number;
  /** The cash that the drawer should hold. */
  expectedCash: number;
}

/** What a turn brought in. The money of what was voided went back: where its turn was counted before, out of a later one. */
export function getTurnCash(turn: StoreRow, { shifts, ...records }: TurnRecords): TurnCash {
  const { sales, advances } = readersOf(shifts)(turn)(records);
  const { paidIn, paidOut } = sales;
  const cashSales = withoutDust(sales.cash);
  const cashAdvances = withoutDust(advances.cash);
  const cashRefunds = withoutDust(sales.refunds + advances.refunds);
  return {
    cashSales,
    cashAdvances,
    otherAdvances: Math.max(0, withoutDust(advances.total - cashAdvances)),
    cashRefunds,
    paidIn,
    paidOut,
    otherSales: Math.max(0, withoutDust(sales.total - cashSales)),
    expectedCash: withoutDust(toNumber(turn.baseAmount) + cashSales + cashAdvances - cashRefunds + paidIn - paidOut),
  };
}

/**
 * A store has ten thousands of sales, and the amount is on the screen all day: until one of its turns changes, only what else
 * changes is counted again.
 */
const readersOf = rememberPerRecord((shifts: readonly StoreRow[]) =>
  rememberPerRecord((turn: StoreRow) => createDrawerReader({ turn, shifts })),
);

const readPayments = rememberPerRecord(listSalePayments);

function createDrawerReader(drawer: Drawer) {
  const closed = readClosedTurnSales(drawer.turn);
  const countSale = (sale: StoreRow, isVoided: boolean) => {
    const isOfTurn = sale.shiftId === drawer.turn.id || sale.canceledAt || sale.cashChanges;
    const isCounted = isOfTurn && isVoid(sale) === isVoided && !(closed && isDeletedTurnSale(closed, sale));
    return isCounted ? countPayments(drawer, readPayments(sale)) : undefined;
  };
  const followSales = follow((sale) => countSale(sale, false));
  const followVoided = follow((sale) => countSale(sale, true));
  const followWork = follow((order) =>
    order.madeToOrderDownPayment ? countPayments(drawer, listAdvances(order)) : undefined,
  );
  const followMoney = follow((finance: FinanceRecord) => {
    const isCounted = finance.shiftId === drawer.turn.id && !(closed && isDeletedTurnMoney(closed, finance));
    return isCounted ? countPayments(drawer, listShopPayments(finance)) : undefined;
  });
  const countCredit = rememberPerRecord((layaway: StoreRow) => countPayments(drawer, listCreditPayments(layaway)));
  return ({ storeSales, allSales, orders, layaways, storeFinances }: Omit<TurnRecords, "shifts">) => {
    const credits = markVoided(layaways.filter(countCredit), orders).map(countCredit);
    return {
      sales: addUp([followSales(storeSales), followVoided(allSales), followMoney(storeFinances), closed]),
      advances: addUp([followWork(orders), ...credits]),
    };
  };
}

/** Older tills cancel store credit without a network by its order alone. */
function markVoided(layaways: readonly StoreRow[], orders: readonly StoreRow[]): readonly StoreRow[] {
  if (layaways.length === 0) return layaways;
  const orderIds = new Set(layaways.map(({ orderId }) => orderId));
  const voided = new Set(orders.filter((order) => orderIds.has(order.id) && isVoid(order)).map(({ id }) => id));
  return layaways.map((layaway) =>
    voided.has(toText(layaway.orderId)) ? { ...layaway, status: "canceled" } : layaway,
  );
}

function follow<Row extends StoreRow>(count: (record: Row) => TurnIncome | undefined) {
  const followSum = createTally({
    begin: () => addUp([]),
    count: (sums, record: Row, sign) => {
      const income = count(record);
      if (income)
        Object.assign(
          sums,
          mapParts((name) => sums[name] + sign * income[name]),
        );
    },
  });
  return (records: readonly Row[]) => workAtOnce(followSum(records));
}
