import { toFields } from "../../core/rules/cloudValues";
import { getCustomOrderPaidAmount, getMadeToOrderDownPayment } from "../../sales/customOrders/customOrderState";
import { isCartPreview, type ShippingOrder } from "./shippingOrder";
import { firstPositive, toPositiveNumber } from "./values";

/** In pesos. The carriers insure no parcel for less, and collect no less from a buyer. */
export const envios99MinimumDeclaredValue = 60_000;

export function clampDeclaredValue(value: unknown, fallback = envios99MinimumDeclaredValue): number {
  return Math.max(envios99MinimumDeclaredValue, Math.round(toPositiveNumber(value, fallback)));
}

/** What the goods of an order cost the buyer, without the shipping. */
export function getOrderProductValue(order: ShippingOrder, fallback = 0): number {
  const total = toPositiveNumber(order.total);
  if (isCartPreview(order) && total) {
    const { enabled, amount } = toFields(order.shipping);
    return Math.max(0, Math.round(total - (enabled ? Number(amount) || 0 : 0)));
  }
  const base = toPositiveNumber(order.subtotal) || total || fallback;
  return Math.max(0, Math.round(base - toPositiveNumber(order.discountAmount)));
}

export function getOrderDeclaredValue(order: ShippingOrder, fallback = envios99MinimumDeclaredValue): number {
  return clampDeclaredValue(getOrderProductValue(order, fallback), fallback);
}

export function getDeclaredValueInfo(order: ShippingOrder) {
  const productValue = getOrderProductValue(order);
  return {
    productValue,
    declaredValue: clampDeclaredValue(productValue),
    minimumApplied: productValue < envios99MinimumDeclaredValue,
  };
}

/** Why a carrier doesn't collect the money. `what` costs less than it takes: "Tu carrito tiene". */
export function describeCollectionMinimum(what: string): string {
  const minimum = new Intl.NumberFormat("es-CO").format(envios99MinimumDeclaredValue);
  return `El valor mínimo para pedidos contra entrega actualmente es de $ ${minimum}. ${what} un valor inferior, por lo cual no se puede cobrar contra entrega. Cambia el método de cobro y cotiza.`;
}

/** The buyer of a saved order was told what to pay, shipping included: no quote changes that any more. */
export function hasAgreedOrderTotal(order: ShippingOrder): boolean {
  const { amount } = toFields(order.shipping);
  const isSaved = Boolean(order.id && order.storeId) && !isCartPreview(order);
  return isSaved && toPositiveNumber(order.total) > 0 && amount !== undefined && amount !== null;
}

function getAdvance(given: ShippingOrder): number {
  const order = toFields(given);
  return getMadeToOrderDownPayment(order).enabled === true ? getCustomOrderPaidAmount(order) : 0;
}

/** What the buyer of a saved order still has to pay. An advance has never been with the carrier. */
export function getAgreedCollection(order: ShippingOrder): number {
  return Math.max(0, Math.round(toPositiveNumber(order.total) - getAdvance(order)));
}

/** What the carrier is told that a parcel is worth: all that it collects of an agreed order, else what somebody has stated. */
export function getStatedValue(order: ShippingOrder, stated: unknown, isCollected: boolean): number {
  return isCollected && hasAgreedOrderTotal(order)
    ? getAgreedCollection(order)
    : clampDeclaredValue(stated, getOrderDeclaredValue(order));
}

/** What the buyer pays for the goods, by the total of their order: something may have been added to its lines. */
export function getGoodsPrice(order: ShippingOrder): number {
  const total = toPositiveNumber(order.total);
  if (!total || isCartPreview(order)) return getOrderProductValue(order);
  return Math.max(0, Math.round(total - toPositiveNumber(toFields(order.shipping).amount)));
}

/** The part of it that a carrier would collect. */
export function getGoodsCollection(order: ShippingOrder): number {
  return Math.max(0, getGoodsPrice(order) - getAdvance(order));
}

/** The cash that the carrier asks of the buyer: the agreed total, or as much as covers the goods and the shipping. */
export function getCodCollectionValue(
  order: ShippingOrder,
  baseDeclaredValue: unknown,
  shippingChargeAmount: unknown,
  fallback: unknown = 0,
): number {
  if (hasAgreedOrderTotal(order)) return getAgreedCollection(order);
  const total = Math.round(toPositiveNumber(order.total));
  const base = toPositiveNumber(baseDeclaredValue) || getGoodsCollection(order);
  const needed = Math.round(base + firstPositive(shippingChargeAmount, toFields(order.shipping).amount));
  return total > 0 && total >= needed ? total : toPositiveNumber(fallback);
}
