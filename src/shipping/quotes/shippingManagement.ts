import { toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { toLowerText } from "../../core/rules/text";
import { isCustomOrderUnderway } from "../../sales/customOrders/customOrderState";
import type { ShippingOrder } from "./shippingOrder";

const SHIPPABLE_STATUSES = ["pending_shipping", "pending_delivery", "shipped"];

/** Returns why the shipping of an order can't be managed, or an empty text when it can. */
export function getShippingManagementBlockReason(order: ShippingOrder): string {
  if (!order.id) return "Selecciona un pedido valido para gestionar envio.";
  const sellers = [order.source, toFields(order.marketplace).provider, toFields(order.shipping).provider];
  if (sellers.some((seller) => toLowerText(seller) === "mercadolibre")) {
    return "Este envío se gestiona desde Mercado Libre.";
  }
  const isShippable = SHIPPABLE_STATUSES.includes(toLowerText(order.status).trim());
  const canManage = hasGuide(order) || isShippable || isCustomOrderUnderway(order);
  return canManage ? "" : "Solo se preparan envios para pedidos pendientes de envio o entrega.";
}

/** Returns true for an order with a guide. That can be printed or cancelled, whatever the state of the order. */
function hasGuide(order: ShippingOrder): boolean {
  const { guideNumber, providerRef, realGuideCreated, guidePdfUrl, pdfUrl } = toFields(getEnvios99Shipment(order));
  return [guideNumber, providerRef, realGuideCreated, guidePdfUrl, pdfUrl].some(Boolean);
}
