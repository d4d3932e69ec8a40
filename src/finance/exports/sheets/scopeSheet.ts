/*
 * Makes the rows of notes that explain the workbook: its currency, source, period and the limits
 * of its figures. The period is taken from the dates of the given records, not from a filter the
 * user chose, so it shows what is really there. Notes become rows in the order they are written.
 */
import type { FinanceRecord, FinanceSale } from "../../records/financeRecord";
import { formatSheetDate, getRecordDate } from "./cells";

const CONCEPT_ADDRESS = "https://www.ifrs.org/issued-standards/list-of-standards/ias-7-statement-of-cash-flows/";

interface ReportScope {
  sales: readonly FinanceSale[];
  finances: readonly FinanceRecord[];
  currencyCode: string;
  sourceDescription: string;
}

/** Says what the workbook covers and how to read it. */
export function buildScopeRows({ sales, finances, currencyCode, sourceDescription }: ReportScope) {
  // Sales and finance records count alike, so the period runs from the earliest to the latest date
  // of either.
  const { first, last } = findSpan([...sales, ...finances]);
  const notes = {
    Moneda: currencyCode,
    "Origen de datos": sourceDescription,
    Alcance: "Ventas contabilizadas y movimientos disponibles en Finanzas; inventario y saldos al momento de exportar.",
    Desde: first || "Sin movimientos",
    Hasta: last || "Sin movimientos",
    Generado: formatSheetDate(new Date()),
    Conciliacion:
      "Ventas, detalle por producto y movimientos de saldos son vistas del mismo negocio: no sumar sus totales entre hojas.",
    "Saldos auxiliares":
      "Domicilios y contra entrega pueden estar representados en medios de pago; no sumarlos como dinero adicional.",
    Contabilidad:
      "Reporte auxiliar de gestion, no libro de partida doble. Aportes, retiros y traslados requieren clasificacion por su motivo.",
    Impuestos:
      "Solo se muestran impuestos/retenciones registrados. No se infieren obligaciones ni deducciones fiscales.",
    "Fuente conceptual": CONCEPT_ADDRESS,
  };
  return Object.entries(notes).map(([Campo, Valor]) => ({ Campo, Valor }));
}

/**
 * Finds the earliest and latest date in one pass; both stay empty if no record has a date.
 */
function findSpan(records: readonly FinanceSale[]): { first: string; last: string } {
  const span = { first: "", last: "" };
  for (const record of records) {
    // These texts run from year to second with fixed widths, so comparing them as texts compares
    // the dates.
    const date = getRecordDate(record);
    if (date && (!span.first || date < span.first)) span.first = date;
    // An empty date is never greater than another text, so it needs no check here, unlike above,
    // where it would win as the smallest.
    if (date > span.last) span.last = date;
  }
  return span;
}
