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

/** What one sale contributes to the page's figures. */
interface SaleFigures {
  /** In milliseconds. Sales without a readable date count as 1970. */
  time: number;
  total: number;
  revenue: number;
  cost: number;
  profit: number;
  tip: number;
  /** The part of its money that is meant for shipping. */
  shipping: number;
}

/** Calculated once for each sale, so that adding up years of them takes only a moment. */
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

/** The money received for shipping, which isn't revenue. Marketplaces pay for shipping themselves. */
function getShippingShare(sale: FinanceSale): number {
  if (normalizeMarketplaceFinancials(sale).provider) return 0;
  return toAmount(sale.total) - getSaleTip(sale) - getCardSurchargeAmount(sale) - getSaleNetRevenue(sale);
}
