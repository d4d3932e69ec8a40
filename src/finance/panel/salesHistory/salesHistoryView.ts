import { createStore, type StoreApi } from "zustand/vanilla";

/** The filters over the sales of a period. */
export interface SalesFilters {
  /** Days such as "2026-03-05", which narrow the period. */
  from: string;
  to: string;
  customer: string;
  seller: string;
  orderNumber: string;
}

export const NO_SALES_FILTERS: SalesFilters = { from: "", to: "", customer: "", seller: "", orderNumber: "" };

interface SalesHistoryState {
  filters: SalesFilters;
  /** The one sale that is unfolded, if any. */
  expandedSaleId: string;
}

/**
 * The state of the history, which outlives closing it for as long as the page is open. It is a store of its own, so
 * that typing into a filter redraws only the history and not the page beneath.
 */
export type SalesHistoryView = StoreApi<SalesHistoryState>;

export function createSalesHistoryView(): SalesHistoryView {
  return createStore(() => ({ filters: NO_SALES_FILTERS, expandedSaleId: "" }));
}
