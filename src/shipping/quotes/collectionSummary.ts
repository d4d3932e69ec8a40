import { toFields } from "../../core/rules/cloudValues";
import {
  appliesCashOnDelivery,
  deductFromCodChargeMode,
  includedInCodChargeMode,
  normalizeShippingChargeMode,
  type ShippingChargeMode,
} from "./cashOnDelivery";
import {
  getAgreedCollection,
  getCodCollectionValue,
  getGoodsCollection,
  hasAgreedOrderTotal,
  isDeclaredHigher,
} from "./declaredValue";
import type { ShippingOrder } from "./shippingOrder";
import { firstPositive } from "./values";

/** What the carrier collects on delivery, and whether that covers the goods and the carrier's price. */
export interface Envios99CollectionSummary {
  appliesCod: boolean;
  /** The value of the goods. */
  baseDeclaredValue: number;
  shippingChargeAmount: number;
  /** The value that would be declared now. */
  declaredValue: number;
  /** The value for which the carrier gave its price. */
  snapshotDeclaredValue: number;
  orderCollectionValue: number;
  /** The exact sum of goods and shipping. */
  targetDeclaredValue: number;
  orderShippingAmount: number;
  shippingChargeMode: ShippingChargeMode;
  declaredDelta: number;
  shouldIncludeShippingInCod: boolean;
  isIncludedStable: boolean;
  minimumProductCollectionGuaranteed: boolean;
  includedShippingOverCollectionAmount: number;
  /** True when the price no longer applies to the amount that should be collected. */
  requiresIncludedShippingRequote: boolean;
}

export function getEnvios99CollectionSummary(
  form: unknown,
  quote: unknown,
  order: ShippingOrder,
  forceInclude = false,
): Envios99CollectionSummary {
  const snapshot = toFields(quote);
  const request = toFields(snapshot.quoteRequest);
  const typed = toFields(form);
  const appliesCod = appliesCashOnDelivery(order, form, request);
  const baseDeclaredValue =
    firstPositive(snapshot.baseDeclaredValue, request.baseDeclaredValue, typed.baseDeclaredValue) ||
    getGoodsCollection(order);
  const shippingChargeAmount = firstPositive(snapshot.shippingChargeAmount, snapshot.estimatedPrice);
  const snapshotDeclaredValue = firstPositive(request.valorDeclarado, snapshot.declaredValue);
  const shippingChargeMode = appliesCod
    ? normalizeShippingChargeMode(snapshot.shippingChargeMode || typed.shippingChargeMode)
    : deductFromCodChargeMode;
  const orderCollectionValue = appliesCod ? getCodCollectionValue(order, baseDeclaredValue, shippingChargeAmount) : 0;
  const declaredValue = orderCollectionValue || snapshotDeclaredValue;
  const targetDeclaredValue = Math.round(baseDeclaredValue + shippingChargeAmount);

  const isIncluded = shippingChargeMode === includedInCodChargeMode;
  const isCharged = appliesCod && shippingChargeAmount > 0;
  const coversProducts = Math.round(declaredValue - shippingChargeAmount) >= Math.round(baseDeclaredValue);
  // The buyer knows the agreed total. So the price must be the one for that amount, even if the store has to pay a
  // difference.
  const isAgreed = hasAgreedOrderTotal(order);
  const matchesAgreement = isAgreed && Math.round(snapshotDeclaredValue) === getAgreedCollection(order);
  const shouldIncludeShippingInCod = isCharged && (forceInclude || isIncluded);
  return {
    appliesCod,
    baseDeclaredValue,
    shippingChargeAmount,
    declaredValue,
    snapshotDeclaredValue,
    orderCollectionValue,
    targetDeclaredValue,
    orderShippingAmount: firstPositive(toFields(order.shipping).amount),
    shippingChargeMode,
    declaredDelta: Math.round(targetDeclaredValue - declaredValue),
    shouldIncludeShippingInCod,
    isIncludedStable: isCharged && isIncluded && (isAgreed ? matchesAgreement : coversProducts),
    minimumProductCollectionGuaranteed: coversProducts,
    includedShippingOverCollectionAmount: Math.max(0, declaredValue - targetDeclaredValue),
    requiresIncludedShippingRequote:
      shouldIncludeShippingInCod && (isAgreed ? !matchesAgreement : !isIncluded || !coversProducts),
  };
}

/** Returns what the buyer of a cart pays at the door once the cart takes the offer. */
export function getCartCollection(summary: Envios99CollectionSummary): number {
  const { snapshotDeclaredValue, baseDeclaredValue, targetDeclaredValue } = summary;
  return isDeclaredHigher(snapshotDeclaredValue, baseDeclaredValue) ? snapshotDeclaredValue : targetDeclaredValue;
}

/**
 * Returns why no guide can be made whose collected amount includes the shipping. Returns an empty text when it can be
 * made, or when the shipping isn't included.
 */
export function getIncludedShippingGuideError(form: unknown, quote: unknown, order: ShippingOrder): string {
  const { shippingChargeMode, quoteRequest } = toFields(quote);
  const mode = shippingChargeMode || toFields(quoteRequest).shippingChargeMode || toFields(form).shippingChargeMode;
  const summary = getEnvios99CollectionSummary(form, quote, order, true);
  if (mode !== includedInCodChargeMode || !summary.appliesCod) return "";
  const { shippingChargeAmount, snapshotDeclaredValue, minimumProductCollectionGuaranteed } = summary;
  if (hasAgreedOrderTotal(order)) {
    const isQuoted = shippingChargeAmount > 0 && Math.round(snapshotDeclaredValue) === getAgreedCollection(order);
    return isQuoted ? "" : "Vuelve a cotizar con el total acordado del pedido antes de generar la guía.";
  }
  if (!shippingChargeAmount) {
    return "La cotizacion 99Envios no tiene valor de envio para sumar al recaudo. Vuelve a cotizar antes de generar guia.";
  }
  return minimumProductCollectionGuaranteed ? "" : uncoveredCollectionMessage;
}

export const uncoveredCollectionMessage =
  "Este pedido contra entrega debe garantizar que el recaudo cubra productos + envio. Vuelve a cotizar/seleccionar transportadora para que Quorvi cierre el valor final antes de generar guia.";
