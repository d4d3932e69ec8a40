import { toFields } from "../../../core/rules/cloudValues";
import { roundMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { getSaleItemsCost } from "../../../core/rules/saleFinance";
import { asArray } from "../../../core/rules/text";

/** The share of the discounts that one line of a sale bears, and its profit after them. */
interface SaleItemProfit {
  hasDiscount: boolean;
  afterDiscount: number;
  realProfit: number;
  /** The part of the shipping that the store paid out of this line's price. */
  shippingProductDiscount: number;
}

interface DiscountedSale {
  items?: unknown;
  discountAmount?: unknown;
}

export function computeSaleItemProfit({ items, discountAmount }: DiscountedSale, item: unknown): SaleItemProfit {
  const subtotal = asArray(items).reduce<number>((sum, other) => sum + getItemValue(other), 0);
  const value = getItemValue(item);
  const { shippingProductDiscountAmount } = toFields(item);
  const share = subtotal > 0 ? Math.min(value, roundMoney((value / subtotal) * toAmount(discountAmount))) : 0;
  const shippingProductDiscount = Math.min(Math.max(0, value - share), toAmount(shippingProductDiscountAmount));
  const afterDiscount = Math.max(0, value - (share + shippingProductDiscount));
  return {
    hasDiscount: share + shippingProductDiscount > 0,
    afterDiscount,
    realProfit: afterDiscount - getSaleItemsCost({ items: [item] }),
    shippingProductDiscount,
  };
}

export function getItemValue(item: unknown): number {
  const { price, quantity } = toFields(item);
  return toAmount(price) * toAmount(quantity);
}
