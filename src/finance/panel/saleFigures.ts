import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import { toAmount } from "../../core/rules/recordAmounts";
import {
  getCardSurchargeAmount,
  getSaleItemsCost,
  getSaleNetProfit,
  getSaleNetRevenue,
  getSaleTip,
} from "../../core/rules/saleFinance";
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
  tip: number;
  /** What of its money is for whoever brings it. */
  shipping: number;
}

/** Worked out once for each sale: years of them then add up in a moment. */
export const getSaleFigures = rememberPerRecord(
  (sale: FinanceSale): SaleFigures => ({
    time: toValidDate(sale.date || sale.createdAt).getTime(),
    total: toAmount(sale.total),
    revenue: getSaleNetRevenue(sale),
    cost: getSaleItemsCost(sale),
    profit: getSaleNetProfit(sale),
    tip: getSaleTip(sale),
    shipping: getShippingShare(sale),
  }),
);

/** What was received and isn't revenue. A marketplace pays for the shipping itself. */
function getShippingShare(sale: FinanceSale): number {
  if (normalizeMarketplaceFinancials(sale).provider) return 0;
  return toAmount(sale.total) - getSaleTip(sale) - getCardSurchargeAmount(sale) - getSaleNetRevenue(sale);
}
