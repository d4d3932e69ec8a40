import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import { distributeShippingProductDiscount, type PricedLine } from "../productDiscount";
import { getShippingChargeAmount } from "../shippingCharges";
import { appliesCashOnDelivery, includedInCodChargeMode } from "./cashOnDelivery";
import {
  getAgreedCollection,
  getCodCollectionValue,
  getGoodsCollection,
  getGoodsPrice,
  hasAgreedOrderTotal,
} from "./declaredValue";
import type { ShippingOrder } from "./shippingOrder";
import { firstPositive, toPositiveNumber } from "./values";

/**
 * Returns true when the buyer pays the whole shipping on delivery, the store pays nothing of it, and no carrier has to
 * be asked again.
 */
export function isStableIncludedShippingQuote(quote: unknown): boolean {
  const { shippingChargeMode, includedShippingExact, minimumProductCollectionGuaranteed, ...marks } = toFields(quote);
  return (
    shippingChargeMode === includedInCodChargeMode &&
    includedShippingExact === true &&
    minimumProductCollectionGuaranteed === true &&
    marks.stabilizationPending !== true &&
    marks.stabilizationFailed !== true
  );
}

/**
 * Returns the quote with the amount that the carrier will finally collect. A quote whose amount doesn't include the
 * shipping stays unchanged.
 */
export function finalizeIncludedShippingSnapshot(quote: Fields, order: ShippingOrder): Fields {
  const request = toFields(quote.quoteRequest);
  const mode = quote.shippingChargeMode || request.shippingChargeMode;
  if (mode !== includedInCodChargeMode || !appliesCashOnDelivery(order, undefined, request)) return quote;

  const shippingChargeAmount = firstPositive(quote.shippingChargeAmount, quote.estimatedPrice);
  const baseDeclaredValue =
    firstPositive(quote.baseDeclaredValue, request.baseDeclaredValue) || getGoodsCollection(order);
  const target = Math.round(baseDeclaredValue + shippingChargeAmount);
  const ofOrder = getCodCollectionValue(order, baseDeclaredValue, shippingChargeAmount);
  const quoted = firstPositive(quote.declaredValue, request.valorDeclarado);
  const collectionValue = Math.round(
    hasAgreedOrderTotal(order) ? getAgreedCollection(order) : Math.max(quoted, target, ofOrder),
  );

  const charge = { shippingChargeAmount, shippingChargeMode: includedInCodChargeMode };
  const coverage = {
    minimumProductCollectionGuaranteed:
      Math.round(collectionValue - shippingChargeAmount) >= Math.round(baseDeclaredValue),
    includedShippingOverCollectionAmount: Math.max(0, collectionValue - target),
  };
  return {
    ...quote,
    ...charge,
    ...coverage,
    baseDeclaredValue,
    declaredValue: collectionValue,
    collectionValue,
    shippingIncludedInDeclared: true,
    includedShippingExact: collectionValue === target,
    quoteAccounting: {
      ...toFields(quote.quoteAccounting),
      ...charge,
      productsDeclaredValue: baseDeclaredValue,
      declaredValue: collectionValue,
      collectionValue,
      shippingAddedToCollection: true,
      shippingDeductedFromCollection: false,
    },
    quoteRequest: { ...request, ...charge, ...coverage, baseDeclaredValue, valorDeclarado: collectionValue },
  };
}

/** The parts of a carrier's price that grow with the amount it collects. */
const VALUE_PARTS = ["cashOnDelivery", "declaredSurcharge", "returnInsurance", "internalCommission"];
const HIGHEST_RATE = 0.35;
const LEAST_TOLERANCE = 50;
const TOLERANCE_RATE = 0.015;

/**
 * Estimates the amount to collect so that the goods are still paid after the carrier has deducted its price, which
 * grows with the amount. When the carrier doesn't explain its price, this is the sum of goods and shipping.
 */
export function estimateIncludedShippingDeclaredValue(
  baseDeclaredValue: number,
  declaredValue: number,
  shippingChargeAmount: number,
  priceBreakdown: unknown,
): number {
  const plain = Math.round(baseDeclaredValue + shippingChargeAmount);
  if (![baseDeclaredValue, declaredValue, shippingChargeAmount].every((value) => value > 0)) return plain;
  const breakdown = toFields(priceBreakdown);
  const readPart = (name: string) => Math.max(0, Number(breakdown[name] ?? 0));
  const valuePart = VALUE_PARTS.reduce((sum, name) => sum + readPart(name), 0);
  const explained = readPart("freight") + valuePart;
  const total = toPositiveNumber(breakdown.total, shippingChargeAmount);
  const tolerance = Math.max(LEAST_TOLERANCE, Math.round(total * TOLERANCE_RATE));
  const isExplained =
    explained > 0 && Math.abs(explained - total) <= tolerance && Math.abs(total - shippingChargeAmount) <= tolerance;
  const rate = valuePart / declaredValue;
  if (!isExplained || rate <= 0 || rate >= HIGHEST_RATE) return plain;
  const fixedPart = Math.max(0, total - valuePart);
  // Without `toFixed`, floating-point errors could round the result up by a peso.
  const covering = Math.ceil(Number(((baseDeclaredValue + fixedPart) / (1 - rate)).toFixed(6)));
  return Math.max(plain, covering);
}

/**
 * Returns the order with the carrier's price added to its total. Throws when the quote wasn't made for exactly that
 * amount.
 */
export function applyIncludedShippingToOrder<Order extends ShippingOrder>(order: Order, quote: unknown) {
  const { quoteId, providerQuoteId, shippingChargeMode, declaredValue, quoteRequest } = toFields(quote);
  const request = toFields(quoteRequest);
  const collectionValue = Math.round(toPositiveNumber(request.valorDeclarado ?? declaredValue));
  const charge = getShippingChargeAmount(toFields(quote));
  const isQuotedForIt =
    Boolean(quoteId || providerQuoteId) &&
    shippingChargeMode === includedInCodChargeMode &&
    Boolean(request.AplicaContrapago) &&
    charge > 0 &&
    collectionValue === getGoodsCollection(order) + charge;
  if (!isQuotedForIt) throw new Error("Vuelve a sumar el envío para confirmar el recaudo de productos y envío.");
  return {
    ...order,
    total: getGoodsPrice(order) + charge,
    items: distributeShippingProductDiscount(asArray(order.items) as PricedLine[], 0),
    shipping: {
      ...toFields(order.shipping),
      amount: charge,
      providerAmount: charge,
      extraProfitAmount: 0,
      productDiscountAmount: 0,
    },
  };
}
