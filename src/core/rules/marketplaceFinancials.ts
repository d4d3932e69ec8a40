/*
 * Brings the marketplace amounts of a sale into one complete set, whichever way the sale holds
 * them. An amount in the nested `marketplace` record comes first, then the sale's own field, and
 * for some a figure worked out from others. The order of the steps matters: the three costs give
 * the expense, gross amount and expense give the net revenue, and that is the last resort for the
 * seller's proceeds.
 */
import { toFields } from "./cloudValues";
import { toAmount } from "./recordAmounts";
import { firstText } from "./text";

/** What a marketplace took of a sale, and what it leaves. */
interface MarketplaceFinancials {
  /** Empty for a sale that the store made itself. */
  provider: string;
  grossAmount: number;
  customerPaidAmount: number;
  buyerShippingAmount: number;
  taxAmount: number;
  chargedAmount: number;
  platformCommission: number;
  sellerShippingCost: number;
  sellerDiscount: number;
  /**
   * Stands by itself: the expense counts the seller's discount, not this one.
   */
  platformDiscount: number;
  marketplaceExpense: number;
  netOperatingRevenue: number;
  taxWithholding: number;
  netReceivable: number;
  sellerNetProceeds: number;
  currencyId: string;
}

/** Older sales hold the marketplace's amounts among their own fields. */
export interface MarketplaceSale {
  /**
   * Stands in for the gross and the charged amount where neither place states them.
   */
  total?: unknown;
  subtotal?: unknown;
  currencyId?: unknown;
  marketplace?: unknown;
  marketplaceProvider?: unknown;
  marketplaceGrossAmount?: unknown;
  marketplaceCustomerPaidAmount?: unknown;
  marketplaceBuyerShippingAmount?: unknown;
  marketplaceTaxAmount?: unknown;
  marketplaceChargedAmount?: unknown;
  marketplacePlatformCommission?: unknown;
  marketplaceSellerShippingCost?: unknown;
  marketplaceSellerDiscount?: unknown;
  marketplacePlatformDiscount?: unknown;
  marketplaceExpense?: unknown;
  marketplaceNetOperatingRevenue?: unknown;
  marketplaceTaxWithholding?: unknown;
  marketplaceNetReceivable?: unknown;
  marketplaceSellerNetProceeds?: unknown;
}

/**
 * The fallbacks use `??`, so a stated 0 is kept and only null or undefined gives way to the next
 * source.
 */
export function normalizeMarketplaceFinancials(sale: MarketplaceSale): MarketplaceFinancials {
  const stated = toFields(sale.marketplace);
  const platformCommission = toAmount(stated.platformCommission ?? sale.marketplacePlatformCommission);
  const sellerShippingCost = toAmount(stated.sellerShippingCost ?? sale.marketplaceSellerShippingCost);
  const sellerDiscount = toAmount(stated.sellerDiscount ?? sale.marketplaceSellerDiscount);
  // Here `||` lets a 0 give way too. Without a stated expense, a commission of 8,000, shipping of
  // 5,000 and a discount of 2,000 make 15,000.
  const marketplaceExpense =
    toAmount(stated.marketplaceExpense ?? sale.marketplaceExpense) ||
    platformCommission + sellerShippingCost + sellerDiscount;
  const grossAmount = toAmount(stated.grossAmount ?? sale.marketplaceGrossAmount ?? sale.total);
  // A gross amount of 100,000 with an expense of 15,000 leaves 85,000. An expense above the gross
  // amount leaves 0, not a negative revenue.
  const netOperatingRevenue = toAmount(
    stated.netOperatingRevenue ?? sale.marketplaceNetOperatingRevenue ?? Math.max(0, grossAmount - marketplaceExpense),
  );
  // Kept as it was found until the return: once turned into a number it would end the `??` chain
  // of `sellerNetProceeds`, which could then no longer fall back to the net revenue.
  const netReceivable = stated.netReceivable ?? sale.marketplaceNetReceivable;
  const sellerNetProceeds = stated.sellerNetProceeds ?? sale.marketplaceSellerNetProceeds;
  return {
    provider: firstText(stated.provider, sale.marketplaceProvider),
    grossAmount,
    customerPaidAmount: toAmount(stated.customerPaidAmount ?? sale.marketplaceCustomerPaidAmount ?? sale.subtotal),
    buyerShippingAmount: toAmount(stated.buyerShippingAmount ?? sale.marketplaceBuyerShippingAmount),
    taxAmount: toAmount(stated.taxAmount ?? sale.marketplaceTaxAmount),
    chargedAmount: toAmount(stated.chargedAmount ?? sale.marketplaceChargedAmount ?? sale.total),
    platformCommission,
    sellerShippingCost,
    sellerDiscount,
    platformDiscount: toAmount(stated.platformDiscount ?? sale.marketplacePlatformDiscount),
    marketplaceExpense,
    netOperatingRevenue,
    taxWithholding: toAmount(stated.taxWithholding ?? sale.marketplaceTaxWithholding),
    netReceivable: toAmount(netReceivable),
    sellerNetProceeds: toAmount(sellerNetProceeds ?? netReceivable ?? netOperatingRevenue),
    currencyId: firstText(stated.currencyId, sale.currencyId, "COP").toUpperCase(),
  };
}
