import { createStore, type StoreApi } from "zustand/vanilla";

/** What somebody looks for among the sales of a period. */
export interface SalesFilters {
  /** Days, "2026-03-05": they narrow the period. */
  from: string;
  to: string;
  customer: string;
  seller: string;
  orderNumber: string;
}

export const NO_SALES_FILTERS: SalesFilters = { from: "", to: "", customer: "", seller: "", orderNumber: "" };

interface SalesHistoryState {
  filters: SalesFilters;
  /** One at most. */
  expandedSaleId: string;
}

/**
 * How somebody left the history of sales: it stays as long as the page, however often the history is closed. A store of its
 * own, so that a letter in a filter draws the history again and not the page beneath.
 */
export type SalesHistoryView = StoreApi<SalesHistoryState>;

export function createSalesHistoryView(): SalesHistoryView {
  return createStore(() => ({ filters: NO_SALES_FILTERS, expandedSaleId: "" }));
}
