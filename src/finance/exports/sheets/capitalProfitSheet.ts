import { toAmount } from "../../../core/rules/recordAmounts";
import type { FinanceRecord } from "../../records/financeRecord";
import {
  getFinanceAccount,
  getFinanceNote,
  getFinanceReference,
  getMovementName,
  getRecordDate,
  isManualIncome,
} from "./cells";

/** Money that somebody put into the store or took out of it by hand, oldest first. */
export function buildCapitalProfitRows(movements: readonly FinanceRecord[]) {
  const rows = movements.map((finance) => {
    const amount = toAmount(finance.amount);
    const isIncome = isManualIncome(finance);
    return {
      Fecha: getRecordDate(finance),
      Referencia: getFinanceReference(finance),
      Cuenta: getFinanceAccount(finance),
      Movimiento: getMovementName(finance),
      Detalle: getFinanceNote(finance),
      Entrada: isIncome ? amount : 0,
      Salida: isIncome ? 0 : amount,
      Tratamiento: "Movimiento de fondos; no es una nueva venta ni un gasto automatico. Conciliar su motivo.",
    };
  });
  return sortByDate(rows);
}

/** Dates in these sheets sort correctly as texts. Rows without a date come first. */
export function sortByDate<Row extends { Fecha: string }>(rows: readonly Row[]): Row[] {
  return [...rows].sort((one, other) => (one.Fecha === other.Fecha ? 0 : one.Fecha < other.Fecha ? -1 : 1));
}
