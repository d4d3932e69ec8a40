import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { applyGastronomyProfileToProduct } from "../../goods/menu/dishOffer";
import type { Kitchen } from "../../goods/menu/dishRecipe";
import { findProductVariant, getLineUnitPrice, getSelectedAddons } from "../../goods/menu/productPrices";
import { findProductById } from "../../goods/stock/findProduct";
import { type CateringDetails, cateringChannels } from "./cateringEvent";

/**
 * What the chosen dishes cost, at the place and time of the event. The cloud calculates by the same rules, with the
 * prices that it has.
 */
export function estimateQuote(
  { items, serviceAt, serviceMode }: Pick<CateringDetails, "items" | "serviceAt" | "serviceMode">,
  kitchen: Kitchen,
): number {
  const time = Date.parse(serviceAt);
  const occasion = { channel: cateringChannels[serviceMode], now: new Date(Number.isNaN(time) ? Date.now() : time) };
  const amounts = items.map(({ productId, variantId, addonIds, quantity }) => {
    const product = findProductById(kitchen.inventory, productId);
    if (!product) return 0;
    const dish = applyGastronomyProfileToProduct({ product, ...kitchen });
    const addons = getSelectedAddons(dish, addonIds);
    return toAmount(quantity) * getLineUnitPrice(dish, addons, findProductVariant(dish, variantId), occasion);
  });
  return withoutDust(sum(amounts));
}
