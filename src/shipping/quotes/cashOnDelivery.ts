import { toFields } from "../../core/rules/cloudValues";
import { isCashOnDeliveryMethod } from "../../core/rules/orderState";
import { toLowerText } from "../../core/rules/text";
import { getAgreedCollection, hasAgreedOrderTotal } from "./declaredValue";
import type { ShippingOrder } from "./shippingOrder";
import { isGiven, parseFlag } from "./values";

/** The buyer pays the shipping at the door too. */
export const includedInCodChargeMode = "included_in_cod";
/** The carrier takes its charge out of what the buyer paid for the goods. */
export const deductFromCodChargeMode = "deduct_from_cod";

export type ShippingChargeMode = typeof includedInCodChargeMode | typeof deductFromCodChargeMode;

export function normalizeShippingChargeMode(mode: unknown): ShippingChargeMode {
  return mode === includedInCodChargeMode ? includedInCodChargeMode : deductFromCodChargeMode;
}

/** Whether the carrier collects the money: what was chosen for this quote, else how the order is paid. */
export function appliesCashOnDelivery(order: ShippingOrder, form?: unknown, savedRequest?: unknown): boolean {
  const { aplicaContrapago } = toFields(form);
  if (isGiven(aplicaContrapago)) return parseFlag(aplicaContrapago);
  const isPaidInAdvance = hasAgreedOrderTotal(order) && getAgreedCollection(order) === 0;
  if (isPaidInAdvance) return false;
  const method = toLowerText(order.paymentMethod).trim();
  const isCashOnDelivery = !method || isCashOnDeliveryMethod(method);
  if (!isCashOnDelivery && method !== "efectivo" && method !== "cash") return false;
  return parseFlag(toFields(savedRequest).AplicaContrapago, isCashOnDelivery);
}

/** Only money that is collected needs insuring. The better of the two insurances is the usual one. */
export function resolveEnvios99Insurance(order: ShippingOrder, form?: unknown, savedRequest?: unknown) {
  if (!appliesCashOnDelivery(order, form, savedRequest)) return { seguro99: false, seguro99plus: false };
  const readChoice = (name: "seguro99" | "seguro99plus") =>
    [toFields(form)[name], toFields(savedRequest)[name]].find(isGiven);
  const basic = readChoice("seguro99");
  const seguro99plus = parseFlag(readChoice("seguro99plus"), !isGiven(basic));
  return { seguro99: !seguro99plus && parseFlag(basic), seguro99plus };
}
