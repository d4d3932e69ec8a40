import { toAmount } from "../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetProfit, getSaleNetRevenue } from "../../core/rules/saleFinance";
import { toValidDate } from "../../core/rules/text";
import type { FinanceSale } from "../records/financeRecord";

/** What a sale adds to the figures of the page. */
export interface SaleFigures {
  /** In milliseconds; 1970 for a sale whose date can't be read. */
  time: number;
  total: number;
  revenue: number;
  cost: number;
  profit: number;
}

const known = new WeakMap<FinanceSale, SaleFigures>();

/** Worked out once for each sale: a record that changes is replaced. Years of sales then add up in a moment. */
export function getSaleFigures(sale: FinanceSale): SaleFigures {
  const before = known.get(sale);
  if (before) return before;
  const figures = {
    time: toValidDate(sale.date || sale.createdAt).getTime(),
    total: toAmount(sale.total),
    revenue: getSaleNetRevenue(sale),
    cost: getSaleItemsCost(sale),
    profit: getSaleNetProfit(sale),
  };
  known.set(sale, figures);
  return figures;
}
