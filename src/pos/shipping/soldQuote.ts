import { type Fields, toFields } from "../../core/rules/cloudValues";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { deductFromCodChargeMode, includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { isQuotedForOtherPlace, readdressQuote } from "../../shipping/quotes/quotedDestination";
import type { SaleInCommit } from "../sale/saleInCommit";

/**
 * The carrier's offer as the sale's order keeps it. Somebody may have chosen another way to pay since it was made: what is
 * paid already mustn't be collected again, and what isn't has to be. Of an order with an advance only the offer knows.
 */
export function getSoldQuote({ sale, shell, totals }: Pick<SaleInCommit, "sale" | "shell" | "totals">): object | null {
  const { shippingQuoteSnapshot, paymentMethod } = sale;
  const quote = sendQuoteToCustomer(shippingQuoteSnapshot, { sale, shell });
  const { quoteRequest } = toFields(quote);
  const AplicaContrapago = paymentMethod === CASH_ON_DELIVERY_METHOD;
  if (!quote || !quoteRequest || totals.downPayment > 0) return quote;
  const sold = { ...quote, quoteRequest: { ...toFields(quoteRequest), AplicaContrapago } };
  return totals.freeShippingApplies ? collectGoodsAlone(sold, Math.round(totals.cartTotal)) : sold;
}

/** The shipping may have become free after it was put into what the carrier collects. */
function collectGoodsAlone<Quote extends Fields & { quoteRequest: Fields }>(quote: Quote, valorDeclarado: number) {
  if (quote.shippingChargeMode !== includedInCodChargeMode) return quote;
  const mode = { shippingChargeMode: deductFromCodChargeMode, shippingIncludedInDeclared: false };
  const amounts = { declaredValue: valorDeclarado, collectionValue: valorDeclarado, includedShippingExact: false };
  return { ...quote, ...mode, ...amounts, quoteRequest: { ...quote.quoteRequest, ...mode, valorDeclarado } };
}

/**
 * For whoever is in the sale now. One that is changed still has its customer as they were, while the page of orders has quoted
 * for where they live today: that is no other place.
 */
export function sendQuoteToCustomer<Quote extends object | null>(
  quote: Quote,
  { sale, shell }: Pick<SaleInCommit, "sale" | "shell">,
): Quote {
  const { selectedCustomer } = sale;
  const today = shell.data.activeCustomers.find(({ id }) => id === selectedCustomer?.id);
  return today && !isQuotedForOtherPlace(quote, today) ? quote : readdressQuote(quote, selectedCustomer);
}
