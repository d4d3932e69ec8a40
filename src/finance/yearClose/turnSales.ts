import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isFinanceEligibleSale, isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

/** What a turn had sold when the year's books were closed: those sales are gone, and their cash still lies in its drawer. */
export interface ClosedTurnSales {
  /** The cloud had them by then. */
  closedAt: string;
  cash: number;
  total: number;
}

/** What a sale brought into its turn, without the rest of it: a year has ten thousands. */
export interface TurnSale extends Fields {
  shiftId: unknown;
  updatedAt: unknown;
  cash: number;
  total: number;
}

/** What goes with a closed year. A sale to be collected at a buyer's door is still open. */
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

/** Whether the cloud had a sale when the books were closed. Each change of it brings its time there along. */
export function hadArrivedBy({ updatedAt, createdAt, date }: Fields, closedAt: unknown): boolean {
  const limit = toTimestampMs(closedAt);
  return limit !== undefined && (toTimestampMs(updatedAt || createdAt || date) ?? 0) <= limit;
}

/** A device that still has the sale hears only later that it is gone: till then it would count twice. */
export const isDeletedTurnSale = (closed: ClosedTurnSales, sale: Fields): boolean =>
  isClosedSale(sale) && !isLocallyDirtyRecord(sale) && hadArrivedBy(sale, closed.closedAt);

/** Together with what an earlier close has left of the turn. */
export function addClosedSales(turn: Fields, sales: readonly TurnSale[], closedAt: string): ClosedTurnSales {
  const known = readClosedTurnSales(turn);
  const own = sales.filter((sale) => sale.shiftId === turn.id && !hadArrivedBy(sale, known?.closedAt));
  const sum = (name: "cash" | "total") =>
    withoutDust(own.reduce((total, sale) => total + sale[name], known?.[name] ?? 0));
  return { closedAt, cash: sum("cash"), total: sum("total") };
}
