import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { CASH_ON_DELIVERY_METHOD, MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { getCreditAdvance, isOpenCredit, isOrderPaid, isVoid } from "../../core/rules/orderState";
import type { TeamProfile } from "../../core/rules/profiles";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText, toLowerText, toText } from "../../core/rules/text";
import {
  isOrderReadyToDispatch,
  isPaidPickupAwaitingDelivery,
  isPaymentAwaitingStoreConfirmation,
  isPickupExpected,
  isUnpaidUntilDelivery,
} from "./awaitingOrders";
import { orderHasShipping } from "./orderStatus";

/** What a payment method is called, by a part of what older versions and catalogs wrote. The first that fits counts. */
const PAYMENT_LABELS = [
  ["fiado", STORE_CREDIT_METHOD],
  ["contra", CASH_ON_DELIVERY_METHOD],
  ["mixto", MIXED_PAYMENT_METHOD],
  ["tarjeta", "Tarjeta"],
  ["transfer", "Transferencia"],
  ["efectivo", "Efectivo"],
] as const;

export const usualPaymentLabels: readonly string[] = PAYMENT_LABELS.map(([, label]) => label);

export function getOrderPaymentLabel({ sourceType, paymentMethod, status }: Fields): string {
  if (sourceType === "layaway") return STORE_CREDIT_METHOD;
  const method = toLowerText(paymentMethod);
  const known = PAYMENT_LABELS.find(([part]) => method.includes(part));
  if (known) return known[1];
  return toText(paymentMethod) || (status === "pending_delivery" ? CASH_ON_DELIVERY_METHOD : "Sin método");
}

/** Whether the buyer pays when the order is handed over. */
export function isCashOnDeliveryOrder(order: Fields): boolean {
  const label = getOrderPaymentLabel(order);
  return label === CASH_ON_DELIVERY_METHOD || (label !== STORE_CREDIT_METHOD && isUnpaidUntilDelivery(order));
}

const STATUS_LABELS = new Map([
  ["pending_confirmation", "Pendiente de confirmar"],
  ["stock_unavailable", "Sin stock"],
  ["repeated", "Pedido repetido"],
  ["pending_shipping", "Pendiente de envío"],
  ["pending_delivery", "Pendiente de entrega"],
  ["pending_payment", "Fiado por cobrar"],
  ["delivered", "Entregado"],
  ["shipped", "Enviado"],
  ["canceled", "Anulado"],
  ["deleted", "Eliminado"],
]);

export function getOrderStatusLabel(status: unknown, otherwise = "Pedido"): string {
  return STATUS_LABELS.get(toText(status)) ?? otherwise;
}

/** What the order's card says first: what is still to be done, or how it is paid. */
export function getOrderHeaderStatusLabel(order: Fields): string {
  if (order.paymentMethod === CASH_ON_DELIVERY_METHOD) return CASH_ON_DELIVERY_METHOD;
  if (isOrderReadyToDispatch(order)) return "Pendiente de envío";
  if (isPickupExpected(order)) return getOrderStatusLabel("pending_delivery");
  if (order.status === "pending_shipping" && !orderHasShipping(order)) return "Pedido";
  return getOrderStatusLabel(order.status);
}

const DELIVERY_LABELS = {
  pending_confirmation: "Pendiente de confirmar",
  stock_unavailable: "Sin stock",
  repeated: "Pagado, por devolver",
  canceled: "Anulado",
  pending: "Pendiente",
  shipped: "Enviado",
  delivered: "Entregado",
} as const;

/** How far the goods are on their way to the customer. */
export function getOrderDeliveryState(order: Fields): keyof typeof DELIVERY_LABELS {
  if (isPaymentAwaitingStoreConfirmation(order)) return "pending_confirmation";
  const status = toLowerText(order.status);
  if (status === "stock_unavailable" || status === "repeated") return status;
  // Older versions and carriers have other words for it.
  if (isVoid(order)) return "canceled";
  if (isPaidPickupAwaitingDelivery(order)) return "pending";
  switch (order.status) {
    case "delivered":
      return "delivered";
    case "pending_delivery":
    case "shipped":
      return "shipped";
    default:
      return "pending";
  }
}

export const getOrderDeliveryChipLabel = (order: Fields): string => DELIVERY_LABELS[getOrderDeliveryState(order)];

const ACCOUNTING_LABELS = {
  canceled: "Anulado",
  unpaid: "Pendiente contabilizar",
  partially_paid: "Abono contabilizado",
  paid: "Contabilizado",
} as const;

/** Whether its money is in the books: all of it, what was paid in advance, or none. */
export function getOrderAccountingState(order: Fields): keyof typeof ACCOUNTING_LABELS {
  if (isVoid(order)) return "canceled";
  if (isOpenCredit(order)) return getCreditAdvance(order) ? "partially_paid" : "unpaid";
  const advance = toFields(order.madeToOrderDownPayment);
  if (advance.enabled && toAmount(advance.remainingAmount ?? advance.pendingAccountingAmount) > 0) {
    return (advance.paidAmount ?? advance.amount) === 0 ? "unpaid" : "partially_paid";
  }
  const isAccounted =
    order.sourceType === "sale" ||
    order.status === "delivered" ||
    toLowerText(order.paymentStatus) === "paid" ||
    isOrderPaid(order);
  return isAccounted ? "paid" : "unpaid";
}

export const getOrderAccountingChipLabel = (order: Fields): string => ACCOUNTING_LABELS[getOrderAccountingState(order)];

export type NamedProfile = Pick<TeamProfile, "id" | "name">;

/** Who sold it, by the name that they have now. */
export function getOrderCashierLabel(order: Fields, profiles: readonly NamedProfile[]): string {
  return nameCashier(readOrderCashier(order), profiles);
}

export interface OrderCashier {
  /** The profile's id. */
  id: string;
  /** The name to show once the profile is gone. */
  knownName: string;
}

export function readOrderCashier(order: Fields): OrderCashier {
  const { profileNameSnapshot, sellerName, profileName, cashierName } = order;
  return {
    id: firstText(order.profileId, order.sellerId, order.cashierId),
    knownName: firstText(profileNameSnapshot, sellerName, profileName, cashierName) || "Sin perfil registrado",
  };
}

export function nameCashier({ id, knownName }: OrderCashier, profiles: readonly NamedProfile[]): string {
  return profiles.find((profile) => profile.id === id)?.name || knownName;
}

export function getOrderCarrierName(order: Fields): string {
  const shipment = toFields(getEnvios99Shipment(order));
  const shipping = toFields(order.shipping);
  return firstText(
    shipment.carrierName,
    toFields(shipment.transportadora).nombre,
    shipping.carrierName,
    toFields(shipping.transportadora).nombre,
  );
}
