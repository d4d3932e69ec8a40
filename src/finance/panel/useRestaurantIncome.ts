/*
 * Selects the sales paid within the profit card's period and builds a restaurant's income from
 * them, together with the period's caption.
 */
import { useMemo } from "react";
import { createFilter } from "../../core/runtime/followedList";
import { workAtOnce } from "../../core/runtime/slices";
import type { FinanceSale } from "../records/financeRecord";
import type { FinancePanel } from "./financePanel";
import { formatFinancePeriodCaption } from "./periods";
import { buildRestaurantIncome, isPaidWithin, type RestaurantIncome } from "./restaurantIncome";
import { usePeriodRange } from "./usePeriodRange";

export interface ShownIncome {
  /** Undefined while the sales are still being read. */
  income: RestaurantIncome | undefined;
  /** Names the period, which is the profit card's. */
  caption: string;
}

/** Undefined for shops. */
export function useRestaurantIncome({ shell, figures }: Pick<FinancePanel, "shell" | "figures">) {
  const { financeSales, known } = figures;
  const { kind, offset } = figures.profitPeriod;
  const range = usePeriodRange(figures.profitPeriod);
  // The filter is bound to its range. `usePeriodRange` keeps the same object while both bounds
  // stay equal, so the filter survives redraws until the period or the day changes.
  const followPeriod = useMemo(() => createFilter<FinanceSale>((sale) => isPaidWithin(sale, range)), [range]);
  const isShown = shell.settings.restaurantMode;
  return useMemo<ShownIncome | undefined>(() => {
    if (!isShown) return undefined;
    // With only saved totals, `financeSales` is empty, and calculating anyway would present
    // missing sales as no income. The filter's sliced work runs to its end here, within the
    // render.
    const income = known === "all" ? buildRestaurantIncome(workAtOnce(followPeriod(financeSales))) : undefined;
    return { income, caption: formatFinancePeriodCaption({ kind, offset }) };
  }, [isShown, known, financeSales, followPeriod, kind, offset]);
}
