import type { Fields } from "../../core/rules/cloudValues";
import type { PermissionHolder } from "../../core/rules/permissions";
import { clampNumberOr } from "../../core/rules/rounding";
import { mayApproveDiscounts } from "../../pos/sale/posDerived";
import { roundAccountAmount } from "./accountAmounts";
import type { RestaurantAccount } from "./restaurantAccount";

export const DISCOUNT_TOO_HIGH =
  "Este descuento supera el máximo autorizado para Caja. Pide a un administrador que lo aplique.";

/** The percentage that this person may take off an account without asking: the same as at the counter. */
export function getDiscountLimit({ cashierMaxDiscount }: Fields, selectedProfile: PermissionHolder): number {
  const mayApprove = mayApproveDiscounts({ selectedProfile, sellerMode: selectedProfile.role === "seller" });
  return mayApprove ? 100 : clampNumberOr(0, cashierMaxDiscount, 0, 100);
}

/** A discount that the account has already stays, whoever divides it anew. */
export function isDiscountTooHigh(
  { originalTotal, discountAmount: present }: Pick<RestaurantAccount, "originalTotal" | "discountAmount">,
  discountAmount: number,
  limitPercent: number,
): boolean {
  return discountAmount > present && discountAmount > roundAccountAmount((originalTotal * limitPercent) / 100);
}
