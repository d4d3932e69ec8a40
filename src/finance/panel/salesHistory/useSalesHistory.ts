import { startTransition, useDeferredValue, useEffect, useMemo, useState } from "react";
import { workInSlices } from "../../../core/runtime/slices";
import type { FinanceSale } from "../../records/financeRecord";
import type { FinancePanel } from "../financePanel";
import type { FinancePeriod, FinancePeriodRange } from "../periods";
import { usePeriodRange } from "../usePeriodRange";
import { findSales, listSalesOfPeriod, narrowPeriod, prepareSalesSearch, sumSales } from "./salesHistory";
import type { SalesFilters } from "./salesHistoryView";

interface SalesQuery {
  period: FinancePeriod;
  filters: SalesFilters;
  /** True once somebody opens the filters. */
  isFiltering: boolean;
}

/** Sales whose texts have been read already, so that they can be searched at once. */
interface SearchableSales {
  sales: readonly FinanceSale[];
  range: FinancePeriodRange;
}

const NO_SALES: readonly FinanceSale[] = [];

/**
 * Returns the filtered sales of a period and their totals. A typed letter is drawn first and searched afterwards.
 * Reading the texts of years of sales takes a cheap phone seconds, so it happens in slices between which the page
 * answers.
 */
export function useSalesHistory({ figures, shell }: FinancePanel, { period, filters, isFiltering }: SalesQuery) {
  const { financeSales } = figures;
  const { restaurantMode } = shell.settings;
  const periodRange = usePeriodRange(period);
  const wanted = useDeferredValue(filters);
  const { from, to } = wanted;
  const range = useMemo(() => narrowPeriod(periodRange, { from, to }), [periodRange, from, to]);
  const sales = useMemo(() => listSalesOfPeriod(financeSales, range), [financeSales, range]);

  const hasText = Boolean(wanted.customer || wanted.seller || wanted.orderNumber);
  const needsTexts = isFiltering || hasText;
  const [searchable, setSearchable] = useState<SearchableSales>();
  useEffect(() => {
    if (!needsTexts) return undefined;
    const work = prepareSalesSearch(sales, restaurantMode);
    return workInSlices(work, () => startTransition(() => setSearchable({ sales, range })));
  }, [needsTexts, sales, range, restaurantMode]);

  // After a new sale, the earlier result stays until its texts are read too.
  const searched = searchable?.range === range ? searchable.sales : undefined;
  const rows = useMemo(
    () => (hasText ? findSales(searched ?? NO_SALES, wanted, restaurantMode) : sales),
    [hasText, searched, sales, wanted, restaurantMode],
  );
  const summary = useMemo(() => sumSales(rows), [rows]);
  return { rows, summary, isReading: hasText && !searched };
}
