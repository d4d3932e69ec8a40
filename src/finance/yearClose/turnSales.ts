import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isFinanceEligibleSale, isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { countPayments, type Drawer, type TurnIncome } from "../drawer/cashMoves";
import { listSalePayments, listShopPayments, type Payment } from "../drawer/payments";
import type { FinanceRecord } from "../records/financeRecord";

/**
 * What a turn notes itself, since no record says it: what it had sold, and paid for the shop, when the books were closed and the
 * records deleted. In a restaurant also what was put into its drawer or taken out of it.
 */
export interface ClosedTurnSales extends TurnIncome {
  /** When the books were closed, if they were. The cloud had these sales by then. */
  closedAt: string;
}

/** What a turn needs of a sale, or of a movement of the shop's money: a year has tens of thousands of them. */
export interface TurnSale extends Fields {
  updatedAt: unknown;
  payments: readonly Payment[];
}

/** True for sales that are deleted with a closed year. One that is still to be collected at the buyer's door stays. */
export const isClosedSale = (sale: Fields): boolean => isFinanceEligibleSale(sale) || isVoid(sale);

export const listTurnSales = (sales: readonly Fields[]) => listTurnPayments(sales, listSalePayments);
export const listTurnMoney = (finances: readonly FinanceRecord[]) => listTurnPayments(finances, listShopPayments);

const listTurnPayments = <Row extends Fields>(rows: readonly Row[], list: (row: Row) => Payment[]): TurnSale[] =>
  rows
    .map((row) => ({ updatedAt: row.updatedAt || row.createdAt || row.date, payments: list(row) }))
    // What was sold before there were turns can be given back in one.
    .filter(({ payments }) => payments.some(({ shiftId, change }) => shiftId || change?.shiftId));

export function readClosedTurnSales({ closedYearSales }: Fields): ClosedTurnSales | undefined {
  if (!closedYearSales) return undefined;
  const noted = toFields(closedYearSales);
  return { ...mapParts((name) => toNumber(noted[name])), closedAt: toText(noted.closedAt) };
}

/** Whether the cloud had this version of the sale when the books were closed. Every change updates the time. */
export function hadArrivedBy({ updatedAt, createdAt, date }: Fields, closedAt: unknown): boolean {
  const limit = toTimestampMs(closedAt);
  return limit !== undefined && (toTimestampMs(updatedAt || createdAt || date) ?? 0) <= limit;
}

/** Another device may still have the deleted sale for a while, which would then count twice. */
export const isDeletedTurnSale = (closed: Pick<ClosedTurnSales, "closedAt">, sale: Fields): boolean =>
  isClosedSale(sale) && isDeletedTurnMoney(closed, sale);

/** The same for a movement of the shop's money: all of those that a turn notes go with their year. */
export const isDeletedTurnMoney = ({ closedAt }: Pick<ClosedTurnSales, "closedAt">, finance: Fields): boolean =>
  !isLocallyDirtyRecord(finance) && hadArrivedBy(finance, closedAt);

/** Adds cash that the turn gives back for a sale of a closed year. `closedAt` is when that year was closed. */
export function addClosedRefund(turn: Fields, cash: number, closedAt: string): ClosedTurnSales {
  const known = readClosedTurnSales(turn) ?? { ...NOTHING, closedAt };
  return { ...known, refunds: withoutDust(known.refunds + cash) };
}

/** Adds cash that a restaurant's drawer got or gave in this turn, by a movement of its own. Below 0, it was taken out. */
export function addDrawerMovement(turn: Fields, cash: number): ClosedTurnSales {
  const known = readClosedTurnSales(turn) ?? { ...NOTHING, closedAt: "" };
  const part = cash < 0 ? "paidOut" : "paidIn";
  return { ...known, [part]: withoutDust(known[part] + Math.abs(cash)) };
}

/** Adds to what an earlier closing has left of the turn. Undefined where the sales don't concern it. */
export function addClosedSales(
  drawer: Drawer,
  sales: readonly TurnSale[],
  closedAt: string,
): ClosedTurnSales | undefined {
  const known = readClosedTurnSales(drawer.turn) ?? { ...NOTHING, closedAt: "" };
  const incomes = sales
    .filter((sale) => !hadArrivedBy(sale, known.closedAt))
    .flatMap(({ payments }) => countPayments(drawer, payments) ?? []);
  return incomes.length > 0 ? { ...addUp([known, ...incomes]), closedAt } : undefined;
}

/**
 * Whether an open turn has noted a sale that is still there: its year's close is at work, or was interrupted, and deletes it as
 * it was then.
 */
export function isBeingClosed(turn: Fields, sale: Fields): boolean {
  const closed = turn.status === "open" ? readClosedTurnSales(turn) : undefined;
  return closed !== undefined && isClosedSale(sale) && hadArrivedBy(sale, closed.closedAt);
}

/** Takes such a sale out again, since it was voided: its cash is no longer in the drawer. */
export function takeOutClosedSale(drawer: Drawer, sale: Fields): ClosedTurnSales {
  const { closedAt, ...known } = readClosedTurnSales(drawer.turn) ?? { ...NOTHING, closedAt: "" };
  const gone = countPayments(drawer, listSalePayments(sale)) ?? NOTHING;
  return { ...mapParts((name) => withoutDust(known[name] - gone[name])), closedAt };
}

export const mapParts = (read: (name: keyof TurnIncome) => number): TurnIncome => ({
  cash: read("cash"),
  total: read("total"),
  refunds: read("refunds"),
  paidIn: read("paidIn"),
  paidOut: read("paidOut"),
});

export const NOTHING = mapParts(() => 0);

export const addUp = (incomes: readonly (TurnIncome | undefined)[]): TurnIncome =>
  mapParts((name) => withoutDust(sum(incomes.map((income) => income?.[name] ?? 0))));
