import { toAmount } from "../../core/rules/recordAmounts";
import { getSaleItemsCost, getSaleNetProfit, getSaleNetRevenue } from "../../core/rules/saleFinance";
import { toValidDate } from "../../core/rules/text";
import { rememberPerRecord } from "../../core/runtime/rememberPerRecord";
import type { FinanceSale } from "../records/financeRecord";

/** What a sale adds to the figures of the page. */
interface SaleFigures {
  /** In milliseconds; 1970 for a sale whose date can't be read. */
  time: number;
  total: number;
  revenue: number;
  cost: number;
  profit: number;
}

/** Worked out once for each sale: years of them then add up in a moment. */
export const getSaleFigures = rememberPerRecord(
  (sale: FinanceSale): SaleFigures => ({
    time: toValidDate(sale.date || sale.createdAt).getTime(),
    total: toAmount(sale.total),
    revenue: getSaleNetRevenue(sale),
    cost: getSaleItemsCost(sale),
    profit: getSaleNetProfit(sale),
  }),
);
