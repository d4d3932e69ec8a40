import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { getCustomOrderBalanceDue, isOrderPaid, isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import { getLayawayRemainingBalance } from "../../customers/credit/layawayPayments";
import { getCustomOrderPaidAmount } from "../customOrders/customOrderState";
import { getQuoteCarrierName } from "../parcel/carrierNames";
import { describeLineQuantity } from "../records/lineQuantity";
import { normalizePaymentBreakdown } from "../records/mixedPayment";
import { getOrderCustomerName } from "../records/orderCustomer";
import { getOperationalDate } from "../records/orderDates";
import { getOrderPaymentLabel } from "../records/orderLabels";
import { normalizeSaleItems, type SaleItem } from "../records/saleItems";
import { listPartialPayment } from "./partialPayment";
import type { ReceiptItem, ReceiptSection } from "./receipt";

export const getReceiptTitle = (orderNumber: string) => (orderNumber ? `Pedido #${orderNumber}` : "Pedido");

/** What a customer gets as proof of a purchase. The order may as well be a sale or store credit, of any age. */
export function buildOrderReceiptSection(order: Fields): ReceiptSection {
  const title = getReceiptTitle(firstText(order.orderNumber, order.id));
  const paymentMethod = getOrderPaymentLabel(order);
  const amounts = readAmounts(order, normalizeSaleItems(order.items).map(buildItem));
  return {
    // Nobody should take back goods, or ask for them, with the receipt of a purchase that is void.
    title: isVoid(order) ? `${title} - Anulado` : title,
    customerName: getOrderCustomerName(order) || "Cliente Final",
    dateText: describeDate(getOperationalDate(order)),
    paymentMethod,
    paymentBreakdown: listPayments(order, paymentMethod, amounts.total),
    ...amounts,
  };
}

function describeDate(date: string): string {
  const time = new Date(date);
  return Number.isNaN(time.getTime()) ? "" : time.toLocaleString("es-CO");
}

function buildItem(line: SaleItem) {
  const { name, variantName, addonsSelected = [], price, unitDiscountAmount } = line;
  return {
    ...describeLineQuantity(line),
    // The price includes the extras.
    name: [name, variantName, ...addonsSelected.map((addon) => addon.name)].filter(Boolean).join(" - "),
    price,
    unitDiscountAmount,
  } satisfies ReceiptItem;
}

function readAmounts(order: Fields, items: ReturnType<typeof buildItem>[]) {
  const surcharge = toFields(order.cardSurcharge);
  const subtotal = toAmount(order.subtotal) || items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
  const discountAmount = toAmount(order.discountAmount);
  const extraProfitAmount = toAmount(order.extraProfitAmount);
  const cardSurchargeAmount = toAmount(order.cardSurchargeAmount ?? surcharge.amount);
  const { shippingTotal, shippingCarrierName } = readShipping(order);
  const sum = subtotal - discountAmount + extraProfitAmount + shippingTotal + cardSurchargeAmount;
  return {
    items,
    subtotal,
    discountAmount,
    extraProfitAmount,
    shippingTotal,
    shippingCarrierName,
    cardSurchargeAmount,
    discountPercent: toAmount(order.discountPercent),
    cardSurchargePercent: toAmount(order.cardSurchargePercent ?? surcharge.percent),
    total: toAmount(order.total) || toAmount(order.totalAmount) || Math.max(0, sum),
  };
}

/**
 * What the customer pays for the delivery. 0 is an amount too: then the store pays the carrier, and the customer
 * needn't see the price.
 */
function readShipping(order: Fields) {
  const shipping = toFields(order.shipping);
  const shipment = toFields(getEnvios99Shipment(order));
  const amounts = [shipping.amount, order.shippingAmount, shipment.estimatedPrice];
  return {
    shippingTotal: toAmount(amounts.find((amount) => toText(amount).trim())),
    shippingCarrierName: firstText(shipping.carrierName, getQuoteCarrierName(shipment)),
  };
}

function listPayments(order: Fields, paymentMethod: string, total: number) {
  if (isVoid(order)) return normalizePaymentBreakdown(order);
  const isCredit = paymentMethod === STORE_CREDIT_METHOD;
  const { paid, owed } = isCredit ? readCredit(order) : readAdvance(order);
  if (owed > 0 && toLowerText(order.paymentStatus) !== "paid") return listPartialPayment(paid, owed);
  // "Fiado" alone reads as if the customer still owed it.
  return isCredit && isOrderPaid(order) ? [{ method: "Pagado", amount: total }] : normalizePaymentBreakdown(order);
}

/** The amounts of store credit. The order that shows it has them under names of its own. */
function readCredit(order: Fields) {
  const paidAmount = order.layawayPaidAmount ?? order.paidAmount;
  const remainingBalance = order.layawayRemainingBalance ?? order.remainingBalance;
  return {
    paid: toAmount(paidAmount),
    owed: getLayawayRemainingBalance({ total: order.total, paidAmount, remainingBalance }),
  };
}

const readAdvance = (order: Fields) => ({
  paid: getCustomOrderPaidAmount(order),
  owed: getCustomOrderBalanceDue(order),
});
