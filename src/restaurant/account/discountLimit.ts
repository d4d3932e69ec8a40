import type { Fields } from "../../core/rules/cloudValues";
import type { PermissionHolder } from "../../core/rules/permissions";
import { clampNumberOr } from "../../core/rules/rounding";
import { mayApproveDiscounts } from "../../pos/sale/posDerived";
import { normalizeRestaurantPaymentSettings } from "../settings/paymentSettings";
import { roundAccountAmount } from "./accountAmounts";
import type { RestaurantAccount } from "./restaurantAccount";

export const DISCOUNT_TOO_HIGH =
  "Este descuento supera el máximo autorizado para Caja. Pide a un administrador que lo aplique.";

/** For those who may leave nothing of a bill uncharged. */
export const ASK_TO_WAIVE = "Si no se va a cobrar, pídele a un administrador que lo marque aquí.";

const isApprover = (selectedProfile: PermissionHolder): boolean =>
  mayApproveDiscounts({ selectedProfile, sellerMode: selectedProfile.role === "seller" });

/** The percentage that this person may take off an account without asking: the same as at the counter. */
export function getDiscountLimit({ cashierMaxDiscount }: Fields, selectedProfile: PermissionHolder): number {
  return isApprover(selectedProfile) ? 100 : clampNumberOr(0, cashierMaxDiscount, 0, 100);
}

/** The same for what a check still owes. Where the restaurant gives no discounts, only who may approve them does that. */
export function getWaiverLimit(store: Fields, profile: PermissionHolder): number {
  const limit = getDiscountLimit(store, profile);
  return normalizeRestaurantPaymentSettings(store.restaurant).discountsEnabled || isApprover(profile) ? limit : 0;
}

/** Whether a check's rest is more than this person may leave uncharged, together with what was taken off before. */
export function isWaiverTooHigh(
  { originalTotal, discountAmount, waivedAmount }: RestaurantAccount,
  rest: number,
  limitPercent: number,
): boolean {
  const whole = discountAmount + waivedAmount + rest;
  return limitPercent < 100 && whole > roundAccountAmount((originalTotal * limitPercent) / 100);
}

/** A discount that the account has already stays, whoever divides it anew. */
export function isDiscountTooHigh(
  { originalTotal, discountAmount: present }: Pick<RestaurantAccount, "originalTotal" | "discountAmount">,
  discountAmount: number,
  limitPercent: number,
): boolean {
  return discountAmount > present && discountAmount > roundAccountAmount((originalTotal * limitPercent) / 100);
}
