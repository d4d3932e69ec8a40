import { type Fields, toFields } from "../../core/rules/cloudValues";
import { getEnvios99Shipment } from "../../core/rules/envios99Shipment";
import { roundMoney } from "../../core/rules/money";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { asArray, toText } from "../../core/rules/text";
import { describeNewBalance } from "../../sales/customOrders/customOrderState";
import { distributeShippingProductDiscount, type PricedLine } from "../productDiscount";
import { getEnvios99QuoteExpiresAt } from "../quoteExpiry";
import { includedInCodChargeMode } from "../quotes/cashOnDelivery";
import { getGoodsPrice } from "../quotes/declaredValue";
import { applyIncludedShippingToOrder, finalizeIncludedShippingSnapshot } from "../quotes/includedShipping";
import type { ShippingOrder } from "../quotes/shippingOrder";
import { parsePositiveInteger, toPositiveNumber } from "../quotes/values";
import { getShippingChargeAmount, resolveShippingChargeAmounts } from "../shippingCharges";

/** The changed fields of an order's document, by their dotted paths. */
type OrderShippingPatch = Fields;

interface PatchOptions {
  now?: string;
  /** Adds the shipping to the agreed total, for the buyer to pay. Throws when the quote wasn't made for that amount. */
  includeShippingCharge?: boolean;
}

const EVERYTHING = {
  quote: true,
  createShipment: true,
  label: true,
  tracking: true,
  cashOnDelivery: true,
  cancelShipment: true,
};

/** Builds the changes that save a quote or a guide in its order. */
export function buildOrderShippingPatch(
  quote: Fields,
  givenOrder: ShippingOrder,
  { now = new Date().toISOString(), includeShippingCharge = false }: PatchOptions = {},
): OrderShippingPatch {
  const order = includeShippingCharge ? applyIncludedShippingToOrder(givenOrder, quote) : givenOrder;
  const snapshot = quote.includedShippingExact ? finalizeIncludedShippingSnapshot(quote, order) : quote;
  const split = splitShippingMoney(snapshot, order);
  const { quoteId, shipmentId, providerRef, guidePdfUrl, labelStatus } = snapshot;
  const writeText = (value: unknown) => toText(value || "");
  const total = includeShippingCharge ? order.total : getNewTotal(snapshot, order, split.amount);
  return {
    ...(includeShippingCharge && { items: order.items }),
    ...(total !== undefined && { total, ...describeNewBalance(toFields(givenOrder), toPositiveNumber(total)) }),
    ...atShipping({
      schemaVersion: 2,
      provider: "99envios",
      providerLabel: "99Envios",
      mode: snapshot.mode || "mock",
      status: snapshot.status || "quoted",
      statusLabel: snapshot.statusLabel || "Cotizacion mock guardada",
      quoteId: writeText(quoteId),
      rateId: writeText(snapshot.rateId || quoteId),
      shipmentId: writeText(shipmentId || providerRef),
      connectionId: writeText(snapshot.connectionId),
      carrierName: writeText(snapshot.carrierName),
      serviceName: writeText(snapshot.serviceName),
      serviceId: parsePositiveInteger(snapshot.serviceId) || "",
      ...split,
      estimatedPrice: getShippingChargeAmount(snapshot),
      estimatedDelivery: writeText(snapshot.estimatedDelivery),
      guideNumber: writeText(snapshot.guideNumber),
      guidePdfUrl: writeText(guidePdfUrl),
      trackingUrl: writeText(snapshot.trackingUrl),
      labelStatus: writeText(labelStatus || (guidePdfUrl && "ready")),
      capabilities: snapshot.capabilities || EVERYTHING,
      envios99: snapshot,
      // Orders that were sold with a quote also have it in this field, which is read first.
      ...(Boolean(toFields(order.shipping).quoteSnapshot) && {
        quoteSnapshot: snapshot,
        quoteExpiresAt: getEnvios99QuoteExpiresAt(snapshot),
      }),
    }),
    updatedAt: now,
  };
}

const SHIPPING_PATH = "shipping.";

const atShipping = (fields: Fields) =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [SHIPPING_PATH + name, value]));

/**
 * Splits the carrier's price between the buyer and the store. What was agreed for an order doesn't change until a guide
 * really has another price.
 */
function splitShippingMoney(snapshot: Fields, order: ShippingOrder) {
  const shipping = toFields(order.shipping);
  const charge = getShippingChargeAmount(snapshot);
  const current = resolveShippingChargeAmounts({
    customerAmount: toPositiveNumber(shipping.amount),
    providerAmount: shipping.providerAmount as number | undefined,
    quoteSnapshot: getEnvios99Shipment(order),
  });
  const isAgreed = hasShippingAmount(order);
  const added = Math.max(0, charge + current.extraProfitAmount - current.productDiscountAmount);
  const next = resolveShippingChargeAmounts({
    // When the total doesn't change, the buyer pays nothing more for the shipping.
    customerAmount: addsShipping(snapshot, order) ? added : toPositiveNumber(shipping.amount),
    providerAmount: charge,
    quoteSnapshot: snapshot,
  });
  const isCharged = Boolean(snapshot.realGuideCreated) && charge > 0;
  return isAgreed && !isCharged ? { ...current, amount: next.amount } : next;
}

function hasShippingAmount({ shipping }: ShippingOrder): boolean {
  const { amount } = toFields(shipping);
  return amount !== undefined && amount !== null && amount !== "" && Number.isFinite(Number(amount));
}

/**
 * Returns true for an order that was saved without a price for its shipping, which the buyer pays on delivery together
 * with the goods.
 */
function addsShipping(snapshot: Fields, order: ShippingOrder): boolean {
  return (
    !hasShippingAmount(order) &&
    toText(order.paymentMethod) !== "" &&
    isCashOnDeliveryMethod(order.paymentMethod) &&
    snapshot.shippingChargeMode === includedInCodChargeMode
  );
}

function getNewTotal(snapshot: Fields, order: ShippingOrder, shippingAmount: number): number | undefined {
  return addsShipping(snapshot, order) ? roundMoney(getGoodsPrice(order) + shippingAmount) : undefined;
}

/** Returns the order as the cloud has it after the patch. */
export function applyOrderShippingPatch<Order extends ShippingOrder>(order: Order, patch: OrderShippingPatch) {
  const shipping = { ...toFields(order.shipping) };
  const fields: Fields = {};
  for (const [path, value] of Object.entries(patch)) {
    if (path.startsWith(SHIPPING_PATH)) shipping[path.slice(SHIPPING_PATH.length)] = value;
    else fields[path] = value;
  }
  return { ...order, ...fields, shipping };
}

/** Returns the order as this device shows it until the cloud's own copy arrives. */
export function applyEnvios99SnapshotToOrder<Order extends ShippingOrder & { updatedAt?: unknown }>(
  order: Order,
  changes: Fields,
) {
  const snapshot = { ...getEnvios99Shipment(order), ...changes };
  const now = toText(changes.updatedAt || order.updatedAt) || new Date().toISOString();
  const patch = buildOrderShippingPatch(snapshot, order, { now });
  const { shipping } = applyOrderShippingPatch(order, patch);
  const isRealGuide = Boolean(snapshot.realGuideCreated && snapshot.guideNumber) && !snapshot.dryRun;
  if (!isRealGuide) return { ...order, shipping, updatedAt: now };
  return {
    ...order,
    shipping: { ...shipping, enabled: true, quoteSnapshot: snapshot },
    items: distributeShippingProductDiscount(
      asArray(order.items) as PricedLine[],
      toPositiveNumber(shipping.productDiscountAmount),
    ),
    updatedAt: now,
  };
}
