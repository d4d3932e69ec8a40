import { type Fields, toFields } from "./cloudValues";
import { normalizeSearchText } from "./search";
import { firstText, removeAccents, toLowerText } from "./text";

/** Where a sale or an order says how far it has come. Shops, carriers and marketplaces write it, in two languages. */
export interface TransactionState {
  status?: unknown;
  orderStatus?: unknown;
  paymentStatus?: unknown;
  deliveryStatus?: unknown;
  shippingStatus?: unknown;
  customOrder?: unknown;
  deliveredAt?: unknown;
  deliveredFromOrderId?: unknown;
  delivery?: unknown;
  shipping?: unknown;
  paymentMethod?: unknown;
  paymentType?: unknown;
}

export const cancelledOrderStatuses = [
  "canceled",
  "cancelled",
  "cancelado",
  "cancelada",
  "anulado",
  "anulada",
  "deleted",
  "reversed",
  "void",
];
/** Nothing is left to do for the order, one way or the other. */
export const closedOrderStatuses = [...cancelledOrderStatuses, "delivered", "completed"];
export const shippedOrderStatuses = ["shipped", "sent", "enviado", "enviada", "pending_delivery"];
export const deliveredOrderStatuses = ["delivered", "entregado", "entregada"];
export const dispatchedLogisticsStatuses = [
  "shipped",
  "sent",
  "dispatched",
  "in_transit",
  "pending_delivery",
  "delivered",
];
export const finishedCustomOrderStatuses = [
  "done",
  "completed",
  "complete",
  "finished",
  "terminado",
  "terminada",
  "pending_shipping",
  "pending_delivery",
  "sent",
  "shipped",
  "delivered",
];

export function foldStatusText(status: unknown): string {
  return removeAccents(toLowerText(status));
}

export function isOrderCancelled({ status }: { id?: unknown; status?: unknown }): boolean {
  return cancelledOrderStatuses.includes(foldStatusText(status));
}

/** The same of any record that can be voided, whichever of its fields says so. */
export function isVoid({ status, orderStatus, paymentStatus }: Fields): boolean {
  return isOrderCancelled({ status: firstText(status, orderStatus, paymentStatus) });
}

type WordTest = (text: unknown) => boolean;

/**
 * A word counts wherever it stands in the text, also within another ("voided"), unless what is right before it turns it
 * around: "no entregado", "not_delivered", "undelivered", "incomplete".
 */
export function findsAnyOf(...words: string[]): WordTest {
  const pattern = new RegExp(`(?<!\\bnot? |\\bun ?|\\bin)(?:${words.join("|")})`);
  return (text) => pattern.test(normalizeSearchText(text));
}

const saysCancelled = findsAnyOf("cancell?ed", "cancelad[oa]", "anulad[oa]", "reversed", "deleted", "void");
const saysDelivered = findsAnyOf("delivered", "entregad[oa]", "complete", "completad[oa]", "finalizad[oa]");
const saysPaid = findsAnyOf("paid", "pagado", "complete", "delivered");
const saysUnpaid = findsAnyOf(
  "pending payment",
  "payment pending",
  "pendiente (?:de )?pago",
  "por cobrar",
  "unpaid",
  "not paid",
  "no pagad[oa]",
  "sin pagar",
  // The buyer says to have sent it, and the store hasn't looked yet.
  "awaiting manual transfer",
  "partial",
  "parcial",
);

const isCashOnDelivery = findsAnyOf("contra", "cash on delivery");
const isStoreCredit = findsAnyOf("fiado");
const isPaidAtOnce = findsAnyOf(
  "efectivo",
  "cash",
  "transfer",
  "tarjeta",
  "card",
  "debito",
  "credito",
  "nequi",
  "daviplata",
  "mixto",
);

function isCancelled({ status, orderStatus, paymentStatus }: TransactionState): boolean {
  return [status, orderStatus, paymentStatus].some(saysCancelled);
}

export function isOrderDelivered(record: TransactionState): boolean {
  const { deliveredAt, deliveredFromOrderId, delivery, shipping } = record;
  if (deliveredAt || deliveredFromOrderId || toFields(delivery).deliveredAt || toFields(shipping).deliveredAt) {
    return true;
  }
  const { status, orderStatus, paymentStatus, deliveryStatus, shippingStatus } = record;
  const customOrder = toFields(record.customOrder);
  return [
    status,
    orderStatus,
    paymentStatus,
    deliveryStatus,
    shippingStatus,
    customOrder.status,
    customOrder.statusId,
  ].some(saysDelivered);
}

export function isCashOnDeliveryMethod(paymentMethod: unknown): boolean {
  return isCashOnDelivery(paymentMethod);
}

/** Money that is still to be collected at a buyer's door hasn't been earned. */
export function isFinanceEligibleSale(sale: TransactionState): boolean {
  return (
    !isCancelled(sale) && (!isCashOnDeliveryMethod(sale.paymentMethod || sale.paymentType) || isOrderDelivered(sale))
  );
}

export function isOrderPaid(order: TransactionState): boolean {
  const method = order.paymentMethod || order.paymentType;
  if (isCancelled(order)) return false;
  if (isCashOnDeliveryMethod(method)) return isOrderDelivered(order);
  if (isStoreCredit(method) || saysUnpaid(order.paymentStatus)) return false;
  return isPaidAtOnce(method) || saysPaid(order.paymentStatus);
}

export const OPEN_BUYER_ORDER_STATUSES: readonly unknown[] = ["pending", "loaded", "form_pending"];

/** What a buyer has sent, and nobody has sold or turned down yet. */
export const isOpenBuyerOrder = ({ status }: Fields): boolean =>
  OPEN_BUYER_ORDER_STATUSES.includes(status || "pending");
