import { toFields } from "./cloudValues";
import { type MarketplaceSale, normalizeMarketplaceFinancials } from "./marketplaceFinancials";
import { readAmount, roundAmount, toAmount } from "./recordAmounts";
import { asArray } from "./text";

interface ShippedRecord {
  shipping?: unknown;
}

interface PricedSale extends ShippedRecord, MarketplaceSale {
  cardSurchargeAmount?: unknown;
  cardSurcharge?: unknown;
  paymentBreakdown?: unknown;
  tipAmount?: unknown;
  restaurantAccountId?: unknown;
}

interface SaleWithItems {
  items?: unknown;
}

/** What the carrier asks the store for, which isn't always what the buyer paid. */
export function getShippingProviderCost({ shipping }: ShippedRecord): number {
  const { enabled, providerAmount, quoteSnapshot, envios99, amount } = toFields(shipping);
  if (!enabled) return 0;
  return readAmount(providerAmount) ?? (getQuotedCharge(quoteSnapshot || envios99) || toAmount(amount));
}

/** What the carrier's answer says that it charges; 0 where it doesn't say. */
export function getQuotedCharge(quote: unknown): number {
  const { shippingChargeAmount, quoteAccounting, quoteRequest, estimatedPrice } = toFields(quote);
  const amounts = [
    shippingChargeAmount,
    toFields(quoteAccounting).shippingChargeAmount,
    toFields(quoteRequest).shippingChargeAmount,
    estimatedPrice,
  ];
  return amounts.map(toAmount).find((amount) => amount > 0) ?? 0;
}

/** The part of the shipping that the store pays itself. */
export function getShippingSubsidyAmount(record: ShippedRecord): number {
  const { enabled, productDiscountAmount, amount } = toFields(record.shipping);
  if (!enabled) return 0;
  const absorbed = readAmount(productDiscountAmount) ?? getShippingProviderCost(record) - toAmount(amount);
  return roundAmount(absorbed);
}

/** What the buyer paid for paying by card. */
export function getCardSurchargeAmount({ cardSurchargeAmount, cardSurcharge, paymentBreakdown }: PricedSale): number {
  const stated = cardSurchargeAmount !== undefined ? cardSurchargeAmount : toFields(cardSurcharge).amount;
  if (stated !== undefined) return toAmount(stated);
  return asArray(paymentBreakdown).reduce<number>((sum, share) => sum + toAmount(toFields(share).surchargeAmount), 0);
}

/** What guests gave the staff: no revenue of the store, but money that waits in its capital until they get it. */
export const getSaleTip = ({ tipAmount }: PricedSale): number => toAmount(tipAmount);

/** What a sale leaves the store before the cost of its items. */
export function getSaleNetRevenue(sale: PricedSale): number {
  const { provider, sellerNetProceeds } = normalizeMarketplaceFinancials(sale);
  if (provider) return sellerNetProceeds;
  const revenue =
    toAmount(sale.total) - getSaleTip(sale) - getShippingProviderCost(sale) - getCardSurchargeAmount(sale);
  return isBrought(sale) ? revenue : Math.max(0, revenue);
}

/**
 * Whether somebody is surely paid for bringing it: only then can the sale lose money by that. A carrier has made a guide.
 * A restaurant's courier was there, also where the guest got nearly everything back.
 */
function isBrought({ shipping, restaurantAccountId }: PricedSale): boolean {
  const { realGuideCreated, dryRun } = toFields(toFields(shipping).envios99);
  return Boolean(restaurantAccountId) || (realGuideCreated === true && !dryRun);
}

export function getSaleItemsCost({ items }: SaleWithItems): number {
  return asArray(items)
    .map(toFields)
    .reduce(
      (sum, { cost, unitCost, quantity }) => sum + (toAmount(cost) || toAmount(unitCost)) * toAmount(quantity),
      0,
    );
}

export function getSaleNetProfit(sale: PricedSale & SaleWithItems): number {
  const { provider, marketplaceExpense } = normalizeMarketplaceFinancials(sale);
  // A marketplace has already deducted its charges from what it pays out.
  return getSaleNetRevenue(sale) - getSaleItemsCost(sale) - (provider ? 0 : marketplaceExpense);
}
