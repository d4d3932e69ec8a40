import type { FinancePanel } from "../financePanel";

/** What lies open over the page of finances. */
export function FinanceWindows(_: { panel: FinancePanel }) {
  return null;
}
