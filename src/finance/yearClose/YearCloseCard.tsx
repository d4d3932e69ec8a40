import type { FinancePanel } from "../panel/financePanel";

/** The year's workbook, and a new beginning after it. */
export function YearCloseCard(_: { panel: FinancePanel }) {
  return null;
}
