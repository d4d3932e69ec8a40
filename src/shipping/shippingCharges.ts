import { roundMoney } from "../core/rules/money";
import { readAmount, roundAmount, subtractAmount } from "../core/rules/recordAmounts";
import { getQuotedCharge } from "../core/rules/saleFinance";

/** What an answer of a carrier says about money. Other parts of it are read elsewhere. */
export interface QuotedCharge {
  shippingChargeAmount?: unknown;
  quoteAccounting?: { shippingChargeAmount?: unknown };
  quoteRequest?: { shippingChargeAmount?: unknown };
  estimatedPrice?: unknown;
  amount?: unknown;
  price?: unknown;
  total?: unknown;
}

/** What the carrier asks, whichever field of its answer says so. */
export function getShippingChargeAmount(quote: QuotedCharge): number {
  const amounts = [getQuotedCharge(quote), quote.amount, quote.price, quote.total];
  return Math.round(amounts.map(Number).find((amount) => amount > 0) ?? 0);
}

interface ShippingMoney {
  /** What the customer pays for the shipping. */
  customerAmount: number;
  /** What the carrier gets, where it is known. */
  providerAmount?: number;
  quoteSnapshot?: QuotedCharge | null;
}

/** The store earns what the customer pays beyond the carrier's charge, and gives what is missing off its products. */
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
