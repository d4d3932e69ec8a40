import { toFields } from "../../core/rules/cloudValues";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { toLowerText } from "../../core/rules/text";
import { getAgreedCollection, hasAgreedOrderTotal } from "./declaredValue";
import type { ShippingOrder } from "./shippingOrder";
import { isGiven, parseFlag } from "./values";

/** The buyer also pays the shipping on delivery. */
export const includedInCodChargeMode = "included_in_cod";
/** The carrier deducts its price from what the buyer pays for the goods. */
export const deductFromCodChargeMode = "deduct_from_cod";

export type ShippingChargeMode = typeof includedInCodChargeMode | typeof deductFromCodChargeMode;

export function normalizeShippingChargeMode(mode: unknown): ShippingChargeMode {
  return mode === includedInCodChargeMode ? includedInCodChargeMode : deductFromCodChargeMode;
}

/** Returns how an order is paid, in a form that can be compared. */
export function getPaymentState({ paymentMethod, paymentStatus }: ShippingOrder): string {
  return [paymentMethod, paymentStatus].map((part) => toLowerText(part).trim()).join("|");
}

/**
 * Returns true when the carrier collects the money. The choice made for this quote comes first, and then the order's
 * method of payment. What was paid by transfer or card is only collected if somebody chose that for the order as it is
 * paid now, or if it was only an advance.
 */
export function appliesCashOnDelivery(order: ShippingOrder, form?: unknown, savedRequest?: unknown): boolean {
  const { aplicaContrapago } = toFields(form);
  if (isGiven(aplicaContrapago)) return parseFlag(aplicaContrapago);
  const owed = hasAgreedOrderTotal(order) ? getAgreedCollection(order) : undefined;
  if (owed === 0) return false;
  const method = toLowerText(order.paymentMethod).trim();
  const isCashOnDelivery = !method || isCashOnDeliveryMethod(method);
  const { AplicaContrapago, quotedPayment } = toFields(savedRequest);
  const isChosen = quotedPayment === getPaymentState(order) || (owed !== undefined && owed < Number(order.total));
  if (!isCashOnDelivery && method !== "efectivo" && method !== "cash" && !isChosen) return false;
  return parseFlag(AplicaContrapago, isCashOnDelivery);
}

/**
 * Returns the chosen insurance. Only parcels with money to collect are insured, by default with the better of the two
 * insurances.
 */
export function resolveEnvios99Insurance(order: ShippingOrder, form?: unknown, savedRequest?: unknown) {
  if (!appliesCashOnDelivery(order, form, savedRequest)) return { seguro99: false, seguro99plus: false };
  const readChoice = (name: "seguro99" | "seguro99plus") =>
    [toFields(form)[name], toFields(savedRequest)[name]].find(isGiven);
  const basic = readChoice("seguro99");
  const seguro99plus = parseFlag(readChoice("seguro99plus"), !isGiven(basic));
  return { seguro99: !seguro99plus && parseFlag(basic), seguro99plus };
}
