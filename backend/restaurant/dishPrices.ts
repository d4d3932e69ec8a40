import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import type { ServiceChannel } from "../../src/goods/menu/menuData";
import { getAddonKey } from "../../src/goods/model/productAddons";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../src/goods/model/selectableVariants";
import { type TableOrderItem, toRequestId } from "../../src/restaurant/guest/tableOrderItems";
import type { CartLine } from "../../src/sales/records/cartLine";
import { priceCart } from "../catalogCheckout/priceCart";
import { addTime } from "../chance";
import { readKitchen } from "../stock/orderedGoods";
import type { Restaurant } from "./openRestaurant";

/** A chosen dish, without the field that says whether it is shared, which makes no difference to its price. */
type ChosenDish = Omit<TableOrderItem, "sharedItem">;

interface Serving {
  /** True for waiters, who also sell what the public menu doesn't show. */
  isByStaff?: true;
  channel?: ServiceChannel;
  /**
   * When guests decided, or a waiter took their order. They pay the price of that hour, however long a waiter's phone had
   * no network. Guests who order by themselves keep a price for an hour at most.
   */
  chosenAt?: string;
  /** When the dishes are eaten, if that is on another day. Prices can differ by the day and the hour. */
  servedAt?: string;
  /** True if somebody only asks for the price: what is sold out now may be available on another day. */
  isQuote?: boolean;
}

const LONGEST_PRICE_MS = 60 * 60_000;

/**
 * Returns the prices of dishes, at a table or wherever else they are served. Each dish gets a line of its own, and
 * prices from the device don't count.
 */
export function priceDishes(
  { account, place, store, settings, draft }: Restaurant,
  items: readonly ChosenDish[],
  { isByStaff, channel = "table", chosenAt = draft.now, servedAt, isQuote }: Serving = {},
): CartLine[] {
  const record = { ...store, id: place.storeId };
  const ids = items.map(({ productId }) => productId);
  const oldest = isByStaff ? "" : addTime(draft.now, -LONGEST_PRICE_MS);
  const { inventory: products } = readKitchen({ account, storeId: place.storeId, restaurant: settings }, ids);
  const shop = {
    place,
    store: record,
    settings: buildCatalogStoreSettings(record),
    isRestaurant: true,
    now: servedAt ?? (chosenAt > oldest ? chosenAt : oldest),
    listProducts: () => products,
  };
  const chosen = items.map((item) => nameChoices(item, products));
  return priceCart(shop, { items: chosen }, { channel, isByStaff, isQuote }).lines;
}

/**
 * Finds the keys of the chosen size and additions. Older ones are known by their names, of which a request keeps only
 * digits and letters without accents.
 */
function nameChoices(item: ChosenDish, products: readonly InventoryProduct[]): ChosenDish {
  const product = products.find(({ id }) => id === item.productId);
  if (!product) return item;
  const findKey = (keys: readonly string[], id: string) =>
    keys.includes(id) ? id : (keys.find((key) => toRequestId(key, 120) === id) ?? id);
  const variants = getSelectableVariants(product).map(getVariantKey);
  const addons = (product.addons ?? []).map(getAddonKey);
  return {
    ...item,
    variantId: findKey(variants, item.variantId),
    addonIds: item.addonIds.map((id) => findKey(addons, id)),
  };
}
