import type { Fields } from "../../../core/rules/cloudValues";
import { getFinanceBalanceType, isFinanceIncome } from "../../../core/rules/financeMovements";
import { roundTo } from "../../../core/rules/rounding";
import { firstText, toValidDate } from "../../../core/rules/text";
import { toTimestampMs } from "../../../core/rules/timestamps";

/** Formats that several sheets of the workbook share. Its texts have no accents, for programs that garble them. */

/** Formats the first given date as "2026-03-05 14:07:09", by the device's clock. Empty without a date. */
export function formatSheetDate(...dates: unknown[]): string {
  const value = dates.find(Boolean);
  if (!value) return "";
  const date = typeof value === "object" ? new Date(toTimestampMs(value) ?? 0) : toValidDate(value);
  const pad = (part: number, length = 2) => String(part).padStart(length, "0");
  const day = [pad(date.getFullYear(), 4), pad(date.getMonth() + 1), pad(date.getDate())].join("-");
  return `${day} ${[date.getHours(), date.getMinutes(), date.getSeconds()].map((part) => pad(part)).join(":")}`;
}

export const getRecordDate = ({ date, createdAt }: Fields) => formatSheetDate(date, createdAt);

export function getSaleReference({ orderNumber, invoiceNumber, invoiceCode, id }: Fields): string {
  return firstText(orderNumber, invoiceNumber, invoiceCode, id) || "-";
}

export const getSaleCustomer = ({ customerName }: Fields) => firstText(customerName) || "Cliente Final";

export function getFinanceReference({ orderNumber, saleId, orderId, id }: Fields): string {
  return firstText(orderNumber, saleId, orderId, id) || "-";
}

export function getFinanceNote({ note, reason, motive, detail }: Fields): string {
  return firstText(note, reason, motive, detail) || "Sin nota";
}

export const getFinanceAccount = (finance: Fields) =>
  getFinanceBalanceType(finance) === "capital" ? "Capital" : "Ganancias";

/** Reads the direction from whichever field the record has it in. */
export function isManualIncome({ financeDirection, transactionType, operationType, direction }: Fields): boolean {
  return isFinanceIncome({ financeDirection: firstText(financeDirection, transactionType, operationType, direction) });
}

export const getMovementName = (finance: Fields) => (isManualIncome(finance) ? "Ingreso manual" : "Retiro manual");

/** Rounds to six decimals: what lies beyond is only left over from adding up years of amounts. */
export function sumOf<Row>(rows: readonly Row[], readAmount: (row: Row) => number): number {
  return roundTo(
    rows.reduce((sum, row) => sum + readAmount(row), 0),
    6,
  );
}
