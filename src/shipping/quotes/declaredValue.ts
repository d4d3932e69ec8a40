import { toFields } from "../../core/rules/cloudValues";
import { getMadeToOrderDownPayment } from "../../core/rules/orderState";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { isCartPreview, type ShippingOrder } from "./shippingOrder";
import { firstPositive, toPositiveNumber } from "./values";

/** The smallest value in pesos that carriers insure, and the smallest amount that they collect from a buyer. */
export const envios99MinimumDeclaredValue = 60_000;

export function clampDeclaredValue(value: unknown, fallback = envios99MinimumDeclaredValue): number {
  return Math.max(envios99MinimumDeclaredValue, Math.round(toPositiveNumber(value, fallback)));
}

/** Returns the price of an order's goods without the shipping. */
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

/**
 * Tells why a carrier doesn't collect the money. `what` is the beginning of the sentence about what costs too little,
 * such as "Tu carrito tiene".
 */
export function describeCollectionMinimum(what: string): string {
  const minimum = new Intl.NumberFormat("es-CO").format(envios99MinimumDeclaredValue);
  return `El valor mínimo para pedidos contra entrega actualmente es de $ ${minimum}. ${what} un valor inferior, por lo cual no se puede cobrar contra entrega. Cambia el método de cobro y cotiza.`;
}

/**
 * Returns true for a saved order whose total was agreed with the buyer, including the shipping. Quotes no longer change
 * it.
 */
export function hasAgreedOrderTotal(order: ShippingOrder): boolean {
  const { amount } = toFields(order.shipping);
  const isSaved = Boolean(order.id && order.storeId) && !isCartPreview(order);
  return isSaved && toPositiveNumber(order.total) > 0 && amount !== undefined && amount !== null;
}

function getAdvance(given: ShippingOrder): number {
  const order = toFields(given);
  return getMadeToOrderDownPayment(order).enabled === true ? getCustomOrderPaidAmount(order) : 0;
}

/**
 * Returns what the buyer of an order still has to pay. An advance was paid to the store, so the carrier doesn't collect
 * it.
 */
export function getAgreedCollection(order: ShippingOrder): number {
  return Math.max(0, Math.round(toPositiveNumber(order.total) - getAdvance(order)));
}

/**
 * Returns the value that is declared to the carrier: everything that it collects for an agreed order, and otherwise the
 * value that somebody stated. Goods whose value nobody stated are insured for their price, and only what is still owed
 * of it is collected.
 */
export function getStatedValue(order: ShippingOrder, stated: unknown, isCollected: boolean): number {
  if (isCollected && hasAgreedOrderTotal(order)) return getAgreedCollection(order);
  return clampDeclaredValue(stated, getOrderDeclaredValue(order) - (isCollected ? getAdvance(order) : 0));
}

/**
 * Returns true when somebody declared more than a cart's goods, so that its prices follow. A value that was only raised
 * to the carriers' minimum changes no price.
 */
export function isDeclaredHigher(declaredValue: number, baseDeclaredValue: number): boolean {
  return declaredValue > baseDeclaredValue && declaredValue !== envios99MinimumDeclaredValue;
}

/**
 * Returns what the buyer pays for the goods. It is computed from the order's total, since that can contain more than
 * its lines.
 */
export function getGoodsPrice(order: ShippingOrder): number {
  const total = toPositiveNumber(order.total);
  if (!total || isCartPreview(order)) return getOrderProductValue(order);
  return Math.max(0, Math.round(total - toPositiveNumber(toFields(order.shipping).amount)));
}

/** Returns the part of the goods' price that a carrier would collect. */
export function getGoodsCollection(order: ShippingOrder): number {
  return Math.max(0, getGoodsPrice(order) - getAdvance(order));
}

/**
 * Returns the cash that the carrier collects from the buyer: the agreed total, or enough to cover the goods and the
 * shipping.
 */
export function getCodCollectionValue(
  order: ShippingOrder,
  baseDeclaredValue: unknown,
  shippingChargeAmount: unknown,
  fallback: unknown = 0,
): number {
  if (hasAgreedOrderTotal(order)) return getAgreedCollection(order);
  const total = getAgreedCollection(order);
  const base = toPositiveNumber(baseDeclaredValue) || getGoodsCollection(order);
  const needed = Math.round(base + firstPositive(shippingChargeAmount, toFields(order.shipping).amount));
  return total > 0 && total >= needed ? total : toPositiveNumber(fallback);
}
