import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isFinanceEligibleSale, isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

/**
 * What an open turn had sold when the books were closed. The sales are deleted, but their cash is still in the drawer.
 */
export interface ClosedTurnSales {
  /** When the books were closed. The cloud had these sales by then. */
  closedAt: string;
  cash: number;
  total: number;
}

/** The few fields of a sale that its turn needs: a year has tens of thousands of sales. */
export interface TurnSale extends Fields {
  shiftId: unknown;
  updatedAt: unknown;
  cash: number;
  total: number;
}

/** True for sales that are deleted with a closed year. One that is still to be collected at the buyer's door stays. */
export const isClosedSale = (sale: Fields): boolean => isFinanceEligibleSale(sale) || isVoid(sale);

export function listTurnSales(sales: readonly Fields[]): TurnSale[] {
  return sales
    .filter((sale) => sale.shiftId && !isVoid(sale))
    .map((sale) => ({
      shiftId: sale.shiftId,
      updatedAt: sale.updatedAt || sale.createdAt || sale.date,
      cash: getPaymentMethodAmount(sale, "Efectivo"),
      total: toNumber(sale.total),
    }));
}

export function readClosedTurnSales({ closedYearSales }: Fields): ClosedTurnSales | undefined {
  const { closedAt, cash, total } = toFields(closedYearSales);
  return closedAt ? { closedAt: toText(closedAt), cash: toNumber(cash), total: toNumber(total) } : undefined;
}

/** Whether the cloud had this version of the sale when the books were closed. Every change updates the time. */
export function hadArrivedBy({ updatedAt, createdAt, date }: Fields, closedAt: unknown): boolean {
  const limit = toTimestampMs(closedAt);
  return limit !== undefined && (toTimestampMs(updatedAt || createdAt || date) ?? 0) <= limit;
}

/** Another device may still have the deleted sale for a while, which would then count twice. */
export const isDeletedTurnSale = (closed: ClosedTurnSales, sale: Fields): boolean =>
  isClosedSale(sale) && !isLocallyDirtyRecord(sale) && hadArrivedBy(sale, closed.closedAt);

/** Adds to what an earlier closing has left of the turn. */
export function addClosedSales(turn: Fields, sales: readonly TurnSale[], closedAt: string): ClosedTurnSales {
  const known = readClosedTurnSales(turn);
  const own = sales.filter((sale) => sale.shiftId === turn.id && !hadArrivedBy(sale, known?.closedAt));
  const sum = (name: "cash" | "total") =>
    withoutDust(own.reduce((total, sale) => total + sale[name], known?.[name] ?? 0));
  return { closedAt, cash: sum("cash"), total: sum("total") };
}
