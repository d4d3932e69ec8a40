import { useDeferredValue, useEffect, useMemo } from "react";
import { workInSlices } from "../../../core/runtime/slices";
import type { FinancePanel } from "../financePanel";
import { type FinancePeriod, getFinancePeriodRange } from "../periods";
import { findSales, listSalesOfPeriod, narrowPeriod, prepareSalesSearch, sumSales } from "./salesHistory";
import type { SalesFilters } from "./salesHistoryView";

interface SalesQuery {
  period: FinancePeriod;
  filters: SalesFilters;
  /** Somebody is about to type. */
  isFiltering: boolean;
}

/** The sales of a period that the filters leave, and what they add up to. A letter is drawn before it is looked for. */
export function useSalesHistory({ figures, shell }: FinancePanel, { period, filters, isFiltering }: SalesQuery) {
  const { financeSales } = figures;
  const { restaurantMode } = shell.settings;
  const { kind, offset } = period;
  const wanted = useDeferredValue(filters);
  const { from, to } = wanted;
  const sales = useMemo(
    () => listSalesOfPeriod(financeSales, narrowPeriod(getFinancePeriodRange({ kind, offset }), { from, to })),
    [financeSales, kind, offset, from, to],
  );
  useEffect(
    () => (isFiltering ? workInSlices(prepareSalesSearch(sales, restaurantMode)) : undefined),
    [isFiltering, sales, restaurantMode],
  );
  const rows = useMemo(() => findSales(sales, wanted, restaurantMode), [sales, wanted, restaurantMode]);
  return { rows, summary: useMemo(() => sumSales(rows), [rows]) };
}
