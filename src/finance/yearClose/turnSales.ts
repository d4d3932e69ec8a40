import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isFinanceEligibleSale, isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { countPayments, type Drawer, type TurnIncome } from "../drawer/cashMoves";
import { listSalePayments, type Payment } from "../drawer/payments";

/** What an open turn had sold when the books were closed. The sales are deleted, but their cash is still in the drawer. */
export interface ClosedTurnSales extends TurnIncome {
  /** When the books were closed. The cloud had these sales by then. */
  closedAt: string;
}

/** What a turn needs of a sale: a year has tens of thousands of them. */
export interface TurnSale extends Fields {
  updatedAt: unknown;
  payments: readonly Payment[];
}

/** True for sales that are deleted with a closed year. One that is still to be collected at the buyer's door stays. */
export const isClosedSale = (sale: Fields): boolean => isFinanceEligibleSale(sale) || isVoid(sale);

export const listTurnSales = (sales: readonly Fields[]): TurnSale[] =>
  sales
    .filter(({ shiftId }) => shiftId)
    .map((sale) => ({
      updatedAt: sale.updatedAt || sale.createdAt || sale.date,
      payments: listSalePayments(sale),
    }));

export function readClosedTurnSales({ closedYearSales }: Fields): ClosedTurnSales | undefined {
  const { closedAt, cash, total, refunds } = toFields(closedYearSales);
  if (!closedAt) return undefined;
  return { closedAt: toText(closedAt), cash: toNumber(cash), total: toNumber(total), refunds: toNumber(refunds) };
}

/** Whether the cloud had this version of the sale when the books were closed. Every change updates the time. */
export function hadArrivedBy({ updatedAt, createdAt, date }: Fields, closedAt: unknown): boolean {
  const limit = toTimestampMs(closedAt);
  return limit !== undefined && (toTimestampMs(updatedAt || createdAt || date) ?? 0) <= limit;
}

/** Another device may still have the deleted sale for a while, which would then count twice. */
export const isDeletedTurnSale = ({ closedAt }: Pick<ClosedTurnSales, "closedAt">, sale: Fields): boolean =>
  isClosedSale(sale) && !isLocallyDirtyRecord(sale) && hadArrivedBy(sale, closedAt);

/** Adds cash that the turn gives back for a sale of a closed year. `closedAt` is when that year was closed. */
export function addClosedRefund(turn: Fields, cash: number, closedAt: string): ClosedTurnSales {
  const known = readClosedTurnSales(turn) ?? { ...NOTHING, closedAt };
  return { ...known, refunds: withoutDust(known.refunds + cash) };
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
  const { cash, total, refunds } = countPayments(drawer, listSalePayments(sale)) ?? NOTHING;
  return { ...addUp([known, { cash: -cash, total: -total, refunds: -refunds }]), closedAt };
}

export const NOTHING: TurnIncome = { cash: 0, total: 0, refunds: 0 };

export const addUp = (incomes: readonly (TurnIncome | undefined)[]): TurnIncome => ({
  cash: withoutDust(sum(incomes.map((income) => income?.cash ?? 0))),
  total: withoutDust(sum(incomes.map((income) => income?.total ?? 0))),
  refunds: withoutDust(sum(incomes.map((income) => income?.refunds ?? 0))),
});
