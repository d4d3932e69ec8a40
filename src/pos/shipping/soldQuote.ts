import { toFields } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../payment/methodNames";
import type { SaleInCommit } from "../sale/saleInCommit";
import { readdressQuote } from "./quotedDestination";

/**
 * The carrier's offer as the sale's order keeps it. Somebody may have chosen another way to pay since it was made: what is
 * paid already mustn't be collected again, and what isn't has to be. Of an order with an advance only the offer knows.
 */
export function getSoldQuote({ sale, totals }: Pick<SaleInCommit, "sale" | "totals">): object | null {
  const { shippingQuoteSnapshot, selectedCustomer, paymentMethod } = sale;
  const quote = readdressQuote(shippingQuoteSnapshot, selectedCustomer);
  const { quoteRequest } = toFields(quote);
  const AplicaContrapago = paymentMethod === CASH_ON_DELIVERY_METHOD;
  if (!quote || !quoteRequest || totals.downPayment > 0) return quote;
  return { ...quote, quoteRequest: { ...quoteRequest, AplicaContrapago } };
}
