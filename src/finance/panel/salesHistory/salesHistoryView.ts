import { useMemo, useState } from "react";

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

/** How somebody left the history of sales. It stays as long as the page, however often the history is closed. */
export interface SalesHistoryView {
  filters: SalesFilters;
  setFilters: (filters: SalesFilters) => void;
  /** One at most. */
  expandedSaleId: string;
  toggleSale: (id: string) => void;
}

export function useSalesHistoryView(): SalesHistoryView {
  const [filters, setFilters] = useState(NO_SALES_FILTERS);
  const [expandedSaleId, setExpandedSaleId] = useState("");
  return useMemo(
    () => ({
      ...{ filters, setFilters, expandedSaleId },
      toggleSale: (id) => setExpandedSaleId((expanded) => (expanded === id ? "" : id)),
    }),
    [filters, expandedSaleId],
  );
}
