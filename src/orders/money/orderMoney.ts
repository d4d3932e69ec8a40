import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeMarketplaceFinancials } from "../../core/rules/marketplaceFinancials";
import { getMadeToOrderDownPayment, isOnStoreCredit } from "../../core/rules/orderState";
import { readAmount, roundAmount, toAmount } from "../../core/rules/recordAmounts";
import { getCardSurchargeAmount, getSaleItemsCost, getSaleNetProfit } from "../../core/rules/saleFinance";
import { toLowerText } from "../../core/rules/text";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { hasRealEnvios99Guide } from "../../sales/parcel/envios99Guide";
import { isPaidStatus } from "../../sales/records/awaitingOrders";
import { getOrderShippingCharges } from "../../shipping/shippingCharges";

/** What the payment provider kept of what a buyer paid in the catalog. */
export function getCatalogPaymentFee({ catalogPayment }: Fields): number {
  return toAmount(toFields(catalogPayment).feeAmount);
}

/** What the payment provider left the store. */
export function getCatalogPaymentNet(order: Fields): number {
  const { netAmount } = toFields(order.catalogPayment);
  return readAmount(netAmount ?? undefined) ?? Math.max(0, getCatalogPaymentGross(order) - getCatalogPaymentFee(order));
}

/** What the buyer paid the provider. */
export function getCatalogPaymentGross({ catalogPayment, total, totalAmount }: Fields): number {
  return toAmount(toFields(catalogPayment).grossAmount ?? total ?? totalAmount);
}

/**
 * What the customer has paid so far, and has to get back if the order is cancelled: the payments of store credit, or
 * the advances for made-to-order work. A marketplace returns the money itself.
 */
export function getCustomersPayments(order: Fields): number {
  if (normalizeMarketplaceFinancials(order).provider) return 0;
  if (isOnStoreCredit(order)) return toAmount(order.layawayPaidAmount ?? order.paidAmount ?? order.downPayment);
  return order.saleId || isPaidStatus(order.paymentStatus)
    ? getCatalogPaymentGross(order)
    : getCustomOrderPaidAmount(order);
}

export function getCatalogPaymentFeeLabel({ catalogPayment }: Fields): string {
  const isMercadoPago = toLowerText(toFields(catalogPayment).provider).includes("mercado");
  return isMercadoPago ? "Comisión Mercado Pago" : "Comisión de pasarela";
}

/** The amount that stands for the order: what the store received, where a provider kept a part of it. */
export function getOrderReceivedTotal(order: Fields): number {
  return getCatalogPaymentFee(order) > 0 ? getCatalogPaymentNet(order) : toAmount(order.total ?? order.totalAmount);
}

/** The order's profit once its goods are paid. It can be a loss. */
export function getOrderProfit(order: Fields): number {
  if (normalizeMarketplaceFinancials(order).provider) return getSaleNetProfit(order);
  if (toFields(order.shipping).enabled && hasRealEnvios99Guide(order)) {
    return getSaleNetProfit(order) - getCatalogPaymentFee(order);
  }
  const isPaidOnline = Boolean(toFields(order.catalogPayment).provider);
  const received = isPaidOnline ? getCatalogPaymentNet(order) : toAmount(order.total ?? order.totalAmount);
  const { providerAmount } = getOrderShippingCharges(order);
  return Math.max(0, received - providerAmount - getCardSurchargeAmount(order)) - getSaleItemsCost(order);
}

/** The advances of an order, and what is left to pay; null for an order that is paid at once. */
export function getOrderDownPayment(order: Fields): { amount: number; remainingAmount: number } | null {
  const { enabled, remainingAmount } = getMadeToOrderDownPayment(order);
  if (!enabled) return null;
  return {
    amount: getCustomOrderPaidAmount(order),
    remainingAmount: roundAmount(remainingAmount ?? order.pendingAccountingAmount),
  };
}

/** The percentage after the word for a discount: " 10%" or " 12.50%"; empty without one. */
export function formatDiscountPercent({ discountPercent }: Fields): string {
  const percent = toAmount(discountPercent);
  return percent > 0 ? ` ${percent.toFixed(2).replace(/\.00$/, "")}%` : "";
}

/** What a marketplace took of an order and leaves of it, row by row; null for an order of the store's own. */
export function getMarketplaceAccounting(order: Fields) {
  const financials = normalizeMarketplaceFinancials(order);
  if (!financials.provider) return null;
  const isConfirmed = toFields(order.marketplace).netReceivableSource === "payment-net-received";
  return { ...financials, isConfirmed, itemsCost: getSaleItemsCost(order) };
}
