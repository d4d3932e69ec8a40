import { shallow } from "zustand/shallow";
import { getCloudTime } from "../../core/backend/cloudTime";
import { hasSameContent } from "../../core/rules/fingerprint";
import { withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import { applyGastronomyProfileToProduct } from "../../goods/menu/dishOffer";
import { findGastronomyProfile } from "../../goods/menu/gastronomyProfile";
import { getDishPrice } from "../../goods/menu/schedulePrices";
import { getAddonPrice } from "../../goods/model/productAddons";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../goods/model/selectableVariants";
import { getVariantAmount } from "../../goods/model/variantAmount";
import { findProductById } from "../../goods/stock/findProduct";
import { isManualCartItem } from "../../goods/stock/manualLines";
import { computeWeightPricing, isWeightPricedProduct } from "../../goods/stock/productWeightPricing";
import type { CartLine } from "../../sales/records/cartLine";
import { getCartItemOriginalPrice } from "../../sales/records/cartLinePrice";

/** What a restaurant's menu adds to its inventory. A shop has none. */
export interface PosMenu {
  /** The store's `restaurant`, as it is stored. */
  restaurant: unknown;
  /** The offers of this hour. With another one the prices are others. */
  hour: string;
}

interface Occasion {
  menu: PosMenu | undefined;
  serviceMode: "table" | "counter";
  inventory: readonly InventoryProduct[];
}

/** The last ones, as long as they are the same: their cards needn't be drawn again. */
const offered = new WeakMap<InventoryProduct, InventoryProduct>();

/** A dish as the restaurant sells it there and now: what it costs, what it takes from the stock, and whether there is any. */
export function offerDish(dish: InventoryProduct, { menu, serviceMode, inventory }: Occasion): InventoryProduct {
  if (!menu) return dish;
  const onMenu = applyGastronomyProfileToProduct({ product: dish, restaurant: menu.restaurant, inventory });
  // By the clock of the cloud, which says what the same dish costs at a table.
  const price = getDishPrice(onMenu, { channel: serviceMode, now: new Date(getCloudTime()) });
  // The till counts the portions by itself, with those in the cart.
  const { stock, restaurantMenu } = dish;
  const offer = { ...onMenu, price, stock, restaurantMenu };
  const known = offered.get(dish) ?? dish;
  if (hasSameContent(known, offer)) return known;
  offered.set(dish, offer);
  return offer;
}

/** Carts that cost what they should, so that nothing is worked out while somebody types. */
const settled = new WeakMap<CartLine[], Occasion>();

/**
 * The cart at the prices of where and when it is served: whoever reads them to a guest reads what is charged. What was agreed on stays.
 */
export function followMenuPrices(cart: CartLine[], occasion: Occasion): CartLine[] {
  if (shallow(settled.get(cart), occasion)) return cart;
  const priced = cart.map((line) => {
    const dish = isManualCartItem(line) ? undefined : findProductById(occasion.inventory, line.productId || line.id);
    const isAgreed = Boolean(line.promotionCampaignId) || getCartItemOriginalPrice(line) !== line.price;
    if (!dish || isAgreed || !listMenuPrices(dish, line, occasion).includes(line.price)) return line;
    const due = priceLine(offerDish(dish, occasion), line);
    return due.price === line.price ? line : { ...line, ...due, originalUnitPrice: due.price };
  });
  const next = priced.every((line, place) => line === cart[place]) ? cart : priced;
  settled.set(next, occasion);
  return next;
}

/** All prices that the line can have by the menu, in any place and at any hour. */
function listMenuPrices(dish: InventoryProduct, line: CartLine, { menu }: Occasion): number[] {
  const { channelPrices, schedulePrices = [] } = findGastronomyProfile(menu?.restaurant, dish.id) ?? {};
  const prices = [dish.price, ...Object.values(channelPrices ?? {}), ...schedulePrices.map(({ price }) => price)];
  return prices.map((price) => priceLine({ ...dish, price: Number(price) || dish.price }, line).price);
}

/** What the line costs if the dish costs this: one of them, or as much as was weighed. */
function priceLine(
  dish: InventoryProduct,
  { variantId, addonsSelected = [], weightPricingEnabled, weightQuantity }: CartLine,
): Pick<CartLine, "price" | "weightUnitPrice"> {
  const variant = getSelectableVariants(dish).find((one) => getVariantKey(one) === variantId);
  const unitPrice = getVariantAmount("price", dish, variant);
  const addonPrice = sum(addonsSelected.map(getAddonPrice));
  if (!isWeightPricedProduct({ weightPricingEnabled })) return { price: withoutDust(unitPrice + addonPrice) };
  return { price: computeWeightPricing({ weightQuantity, unitPrice, addonPrice }).price, weightUnitPrice: unitPrice };
}
