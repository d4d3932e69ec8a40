import { type Fields, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import type { CartLine } from "../../sales/records/cartLine";
import type { CartFields, FreeShippingDiscount } from "./posSaleState";

/** What is kept of a cart's free shipping. The lines that it was worked out for are kept beside it. */
export function describeFreeShippingDiscount({ freeShippingDiscount }: Pick<CartFields, "freeShippingDiscount">) {
  if (!freeShippingDiscount) return null;
  const { percent, replacedPercent, shippingTotal } = freeShippingDiscount;
  return { percent, replacedPercent, shippingTotal };
}

/**
 * The free shipping of a cart that comes back. Its discount is then the one that was agreed on, which can be another than
 * the price of the shipping. Earlier versions didn't keep it.
 */
export function readFreeShippingDiscount(kept: Fields, cart: CartLine[]): FreeShippingDiscount | null {
  const { percent, replacedPercent, shippingTotal } = toFields(kept.freeShippingDiscount);
  if (percent === undefined) return null;
  return {
    percent: toAmount(percent),
    replacedPercent: toAmount(replacedPercent),
    shippingTotal: toAmount(shippingTotal),
    cart,
  };
}
