import { type Fields, toFields } from "../core/rules/cloudValues";
import { getEnvios99Shipment } from "../core/rules/envios99Shipment";
import { roundMoney } from "../core/rules/money";
import { readAmount, roundAmount, subtractAmount, toAmount } from "../core/rules/recordAmounts";
import { getQuotedCharge } from "../core/rules/saleFinance";

/** The fields about money in a carrier's answer. Its other fields are read elsewhere. */
export interface QuotedCharge {
  shippingChargeAmount?: unknown;
  quoteAccounting?: { shippingChargeAmount?: unknown };
  quoteRequest?: { shippingChargeAmount?: unknown };
  estimatedPrice?: unknown;
  amount?: unknown;
  price?: unknown;
  total?: unknown;
}

/** Returns the carrier's price, whichever field of its answer contains it. */
export function getShippingChargeAmount(quote: QuotedCharge): number {
  const amounts = [getQuotedCharge(quote), quote.amount, quote.price, quote.total];
  return Math.round(amounts.map(Number).find((amount) => amount > 0) ?? 0);
}

interface ShippingMoney {
  /** What the customer pays for the shipping. */
  customerAmount: number;
  /** What the carrier receives, if known. */
  providerAmount?: number;
  quoteSnapshot?: QuotedCharge | null;
}

/**
 * Splits the difference between what the customer pays for the shipping and the carrier's price. A surplus is the
 * store's profit, and a shortfall is a discount on its products.
 */
export function resolveShippingChargeAmounts({ customerAmount, providerAmount, quoteSnapshot }: ShippingMoney) {
  const amount = roundAmount(customerAmount);
  const known = readAmount(providerAmount);
  const provider =
    known !== undefined ? roundMoney(known) : (quoteSnapshot && getShippingChargeAmount(quoteSnapshot)) || amount;
  return {
    amount,
    providerAmount: provider,
    extraProfitAmount: subtractAmount(amount, provider),
    productDiscountAmount: subtractAmount(provider, amount),
  };
}

/**
 * What the buyer pays for the shipping, what the carrier gets, and who bears the difference. 0 is an amount too, for
 * free shipping.
 */
export function getOrderShippingCharges(order: Fields) {
  const { amount, providerAmount, quoteSnapshot } = toFields(order.shipping);
  return resolveShippingChargeAmounts({
    customerAmount: toAmount(amount ?? order.shippingAmount ?? order.shippingTotal),
    providerAmount: readAmount(providerAmount ?? undefined),
    quoteSnapshot: toFields(quoteSnapshot || getEnvios99Shipment(order)),
  });
}
