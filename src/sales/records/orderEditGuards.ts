import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment, readAskedCollection } from "../../core/rules/envios99Shipment";
import {
  findsAnyOf,
  getMadeToOrderDownPayment,
  hasCustomOrderBalanceDue,
  isCashOnDeliveryMethod,
  isVoid,
} from "../../core/rules/orderState";
import { firstText, toText } from "../../core/rules/text";
import { getCustomOrderPaidAmount } from "../customOrders/customOrderState";
import { hasEnvios99GuideCreated, isEnvios99GuideJobPending, isLeftToCarrier } from "../parcel/envios99Guide";
import { isUnpaidUntilDelivery } from "./awaitingOrders";
import { isNotedAsSent, isOrderDispatched } from "./orderStatus";

const codEditableOrderStatuses = ["pending_shipping", "pending_delivery"];
const saysPaid = findsAnyOf("paid", "pagado");

/** Why an order that is over can't be changed; empty for any other. */
export function getCanceledOrderEditBlockReason(order: Fields): string {
  return isVoid(order) ? "Los pedidos anulados o eliminados no se pueden editar." : "";
}

const HAS_GUIDE = "Este pedido ya tiene guia 99Envios; anula o gestiona la guia antes de cambiar el pedido.";
/** Said to whoever would change what a carrier collects by a guide. */
export const SETTLED_TOTAL_MESSAGE =
  "La transportadora cobra lo que dice la guía, y eso no cambia. Cambia los productos por otros que sumen lo mismo.";

/**
 * Whether the parcel has left with its guide. Its goods can be exchanged for others at the same total, such as another size:
 * they go in a second parcel.
 */
export const isSentWithGuide = (order: Fields): boolean => hasEnvios99GuideCreated(order) && isOrderDispatched(order);

/** Why nothing can be changed in its parcel: the carrier collects what the guide says. Empty without one, and once it has left. */
export function getGuideEditBlockReason(order: Fields): string {
  if (isEnvios99GuideJobPending(toFields(getEnvios99Shipment(order)))) {
    return "La guía de este pedido se está generando. Espera la confirmación antes de cambiarlo.";
  }
  return hasEnvios99GuideCreated(order) && !isSentWithGuide(order) ? HAS_GUIDE : "";
}

/** Whether a carrier was paid for the sale: it owes the store what its guide says. */
export function isCollectedByGuide(sale: Fields): boolean {
  const isCollected = isCashOnDeliveryMethod(sale.paymentMethod) && readAskedCollection(sale) !== false;
  return isCollected && hasEnvios99GuideCreated(sale);
}

/** An edit would leave a wrong amount still to be paid. */
const ADVANCE_MESSAGE =
  "Los pedidos con abonos que ya salieron o que lleva una transportadora no se pueden editar. Si algo cambia, anula el pedido y crea otro.";

/**
 * Whether work is paid in parts and can still change, and the rest with it: its owner fetches it, or the store brings it. A
 * carrier has priced what it takes, and collects what was owed then.
 */
export const isWorkWithOpenAdvance = (order: Fields): boolean =>
  toFields(order.customOrder).enabled === true &&
  getMadeToOrderDownPayment(order).enabled === true &&
  !isLeftToCarrier(order) &&
  !isNotedAsSent(order);

const isPaidInPart = (order: Fields) => hasCustomOrderBalanceDue(order) || getCustomOrderPaidAmount(order) > 0;

/** Why an order that is paid in part can't be changed, its sale included; empty for any other. */
export function getAdvanceEditBlockReason(order: Fields): string {
  return hasCustomOrderBalanceDue(order) && !isWorkWithOpenAdvance(order) ? ADVANCE_MESSAGE : "";
}

/** Why an order that is no sale yet can't be changed; empty while it can. */
export function getOpenOrderEditBlockReason(order: Fields): string {
  return (
    getCanceledOrderEditBlockReason(order) ||
    getGuideEditBlockReason(order) ||
    (isPaidInPart(order) && !isWorkWithOpenAdvance(order) ? ADVANCE_MESSAGE : "")
  );
}

/** Whether the order is paid at the door and isn't a sale yet. */
function isCodOrderEditCandidate(order: Fields): boolean {
  const { sourceType, paymentMethod, saleId, deliveredFromOrderId } = order;
  const isPaidAtDoor = isCashOnDeliveryMethod(paymentMethod) || isUnpaidUntilDelivery(order);
  return sourceType === "order" && isPaidAtDoor && firstText(saleId, deliveredFromOrderId) === "";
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

/** Why the cart can't change an order that is no sale yet; empty while it can. */
export function getCartEditBlockReason(order: Fields): string {
  const reason = getOpenOrderEditBlockReason(order);
  return reason || isWorkWithOpenAdvance(order) ? reason : getCashOnDeliveryEditBlockReason(order);
}

/**
 * Why the order can't be changed in its dialog, which leaves advance payments and a carrier's guide as they are; empty
 * while it can.
 */
export function getOrderDialogEditBlockReason(order: Fields): string {
  return (
    getCashOnDeliveryEditBlockReason(order) ||
    getOpenOrderEditBlockReason(order) ||
    (isPaidInPart(order) ? "Este pedido tiene un abono: pide a un administrador que lo edite." : "") ||
    (isSentWithGuide(order) ? HAS_GUIDE : "")
  );
}

export const canEditCashOnDeliveryOrder = (order: Fields) => getCashOnDeliveryEditBlockReason(order) === "";
