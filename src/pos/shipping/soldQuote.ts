import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { CASH_ON_DELIVERY_METHOD } from "../../core/rules/methodNames";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending } from "../../sales/parcel/envios99Guide";
import { isOrderDispatched } from "../../sales/records/orderStatus";
import { findOrderForSale, getPersistedSaleId } from "../../sales/records/saleOrderLinks";
import { deductFromCodChargeMode, includedInCodChargeMode } from "../../shipping/quotes/cashOnDelivery";
import { isQuotedForOtherPlace, readdressQuote } from "../../shipping/quotes/quotedDestination";
import { getEditedOrderId } from "../sale/editedTransaction";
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
  if (!quote || !quoteRequest || totals.isAdvanceOrder) return quote;
  const sold = { ...quote, quoteRequest: { ...toFields(quoteRequest), AplicaContrapago } };
  return totals.freeShippingApplies ? collectGoodsAlone(sold, Math.round(totals.cartTotal)) : sold;
}

/**
 * The price at which the sale's parcel will travel. A sale that is changed has left it with its order. Null once it has
 * left, or a guide is asked for: nothing changes that parcel any more.
 */
export function findOpenQuote({ sale, shell }: Pick<SaleInCommit, "sale" | "shell">): object | null {
  const { editingLayaway: edited, shippingQuoteSnapshot: quote } = sale;
  if (!edited) return quote;
  const { orders } = shell.data;
  const orderId = getEditedOrderId(edited);
  const order: Fields =
    orders.find(({ id }) => id === orderId) ??
    findOrderForSale({ ...edited, id: getPersistedSaleId(edited) }, orders, shell.settings.activeStoreId) ??
    edited;
  const shipment = toFields(getEnvios99Shipment(order));
  const isSettled = hasEnvios99GuideCreated(order) || isEnvios99GuideJobPending(shipment) || isOrderDispatched(order);
  return isSettled ? null : (quote ?? shipment);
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
