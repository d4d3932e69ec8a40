import {
  CASH_ON_DELIVERY_METHOD,
  MIXED_PAYMENT_METHOD,
  type SplitPaymentMethod,
  STORE_CREDIT_METHOD,
  splitPaymentMethods,
} from "../../core/rules/methodNames";
import type { PosSettings } from "../sale/posShell";

type PaymentSettings = Pick<PosSettings, "restaurantMode" | "restaurantPaymentMethods" | "fiadosEnabled">;

const SINGLE_METHODS: readonly SplitPaymentMethod[] = ["Efectivo", "Tarjeta", "Transferencia"];

/** The methods that a customer can pay with here, in the menu's order. */
export function listPaymentMethods(settings: PaymentSettings): string[] {
  const methods = SINGLE_METHODS.filter((method) => isAccepted(settings, method));
  if (settings.restaurantMode) return methods.length > 1 ? [...methods, MIXED_PAYMENT_METHOD] : methods;
  return [
    ...methods,
    MIXED_PAYMENT_METHOD,
    CASH_ON_DELIVERY_METHOD,
    ...(settings.fiadosEnabled ? [STORE_CREDIT_METHOD] : []),
  ];
}

/**
 * A restaurant's guest who pays at the door hasn't paid yet, and nobody knows with what they will: there it is a condition
 * of the order, and no method that money could be booked under.
 */
export function isPaidOnReceipt(method: string, { restaurantMode }: Pick<PaymentSettings, "restaurantMode">): boolean {
  return restaurantMode && method === CASH_ON_DELIVERY_METHOD;
}

/** The method's name on the sale screen and in its quotations. */
export const getPaymentLabel = (method: string, settings: Pick<PaymentSettings, "restaurantMode">): string =>
  isPaidOnReceipt(method, settings) ? "Pago al recibir" : method;

/** The method, as long as it can be used here; else the first that can. */
export function keepOfferedMethod(method: string, settings: PaymentSettings): string {
  if (isPaidOnReceipt(method, settings)) return method;
  const methods = listPaymentMethods(settings);
  return methods.includes(method) ? method : (methods[0] ?? "Efectivo");
}

/** The methods that a mixed payment can consist of. */
export function listSplitPaymentMethods(settings: PaymentSettings): SplitPaymentMethod[] {
  return splitPaymentMethods.filter((method) => isAccepted(settings, method));
}

/** Restaurants may take fewer than all. */
function isAccepted({ restaurantMode, restaurantPaymentMethods: accepted }: PaymentSettings, method: string): boolean {
  return !restaurantMode || accepted.includes(method);
}

/** Whether a surcharge is set: without a percentage, there is nothing to charge. */
export function isCardSurchargeConfigured({
  cardSurchargeEnabled,
  cardSurchargePercent,
}: Pick<PosSettings, "cardSurchargeEnabled" | "cardSurchargePercent">): boolean {
  return cardSurchargeEnabled && cardSurchargePercent > 0;
}
