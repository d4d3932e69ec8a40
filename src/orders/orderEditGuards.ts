import type { Fields } from "../core/rules/cloudValues";
import { findsAnyOf, isCashOnDeliveryMethod } from "../core/rules/orderState";
import { firstText, toLowerText, toText } from "../core/rules/text";
import { getCustomOrderPaidAmount, type OrderWithAdvance } from "./customOrders/customOrderPayment";

export const codEditableOrderStatuses = ["pending_shipping", "pending_delivery"];
const saysPaid = findsAnyOf("paid", "pagado");

const CANCELED_STATUSES = ["canceled", "cancelled", "anulado", "deleted", "eliminado"];

/** Why an order that is over can't be changed; empty for any other. */
export function getCanceledOrderEditBlockReason({ status }: Fields): string {
  return CANCELED_STATUSES.includes(toLowerText(status))
    ? "Los pedidos anulados o eliminados no se pueden editar."
    : "";
}

/** Why an order can't cost anything else: some of it was paid already, and what is left would no longer be right. */
export function getAdvanceEditBlockReason(order: OrderWithAdvance): string {
  return getCustomOrderPaidAmount(order) > 0
    ? "Los pedidos con abonos pendientes se editan desde su flujo de saldos."
    : "";
}

/** Paid at the door, and no sale yet. */
export function isCodOrderEditCandidate({ sourceType, paymentMethod, saleId, deliveredFromOrderId }: Fields): boolean {
  return (
    sourceType === "order" && isCashOnDeliveryMethod(paymentMethod) && firstText(saleId, deliveredFromOrderId) === ""
  );
}

/** Why an order that is paid at the door can't be changed any more; empty while it can. */
export function getCashOnDeliveryEditBlockReason(order: Fields): string {
  if (!isCodOrderEditCandidate(order)) {
    return "Solo se editan pedidos contra entrega pendientes sin venta asociada.";
  }
  if (!codEditableOrderStatuses.includes(toText(order.status))) {
    return "Este pedido ya fue entregado, anulado o contabilizado.";
  }
  return saysPaid(order.paymentStatus)
    ? "Este pedido ya tiene pago/contabilizacion y requiere conciliacion especial."
    : "";
}

export const canEditCashOnDeliveryOrder = (order: Fields) => getCashOnDeliveryEditBlockReason(order) === "";
