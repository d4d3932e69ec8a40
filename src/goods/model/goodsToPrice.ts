import { roundMoneyUp } from "../../core/rules/money";
import { toAmount } from "../../core/rules/recordAmounts";
import type { InventoryProduct } from "./productRecord";
import { getSelectableVariants, getVariantKey } from "./selectableVariants";
import { getVariantAmount } from "./variantAmount";

/** Goods that came with an invoice and earn nothing at their price. */
export interface GoodsToPrice {
  productId: string;
  variantId?: string;
  /** What a unit has cost. New products hold it themselves; others still have the cost of older units. */
  cost?: number;
}

/** Whether a unit costs as much as it is sold for, or more. Goods without a price aren't for sale yet. */
export const earnsNothing = ({ price, cost }: { price: number; cost: number }): boolean =>
  price > 0 && price <= roundMoneyUp(cost);

/** Whether a product still has the price that earns nothing. */
export function isStillToPrice(product: InventoryProduct, { variantId, cost }: GoodsToPrice): boolean {
  const variant = getSelectableVariants(product).find((each) => getVariantKey(each) === variantId);
  const price = getVariantAmount("price", product, variant);
  return price === 0 || earnsNothing({ price, cost: cost ?? toAmount(product.cost) });
}
