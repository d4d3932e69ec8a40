import { buildCatalogStoreSettings } from "../../src/catalog/snapshot/storeSettings";
import { listDocumentIds } from "../../src/core/rules/cloudValues";
import { getAddonKey } from "../../src/goods/model/productAddons";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../src/goods/model/selectableVariants";
import { type TableOrderItem, toRequestId } from "../../src/restaurant/guest/tableOrderItems";
import { priceCart } from "../catalogCheckout/priceCart";
import { listOrderedGoods } from "../stock/orderedGoods";
import type { Restaurant } from "./openRestaurant";
import type { OrderedLine } from "./restaurantOrders";

/**
 * What dishes cost at a table, one line for each, whatever the device says. Guests get what the public menu shows, waiters also what
 * it doesn't.
 */
export function priceDishes(
  { account, place, store, draft }: Restaurant,
  items: readonly TableOrderItem[],
  { isByStaff }: { isByStaff?: true } = {},
): OrderedLine[] {
  const record = { ...store, id: place.storeId };
  const products = listOrderedGoods(account, place.storeId, listDocumentIds(items.map(({ productId }) => productId)));
  const shop = {
    place,
    store: record,
    settings: buildCatalogStoreSettings(record),
    isRestaurant: true,
    now: draft.now,
    listProducts: () => products,
  };
  const chosen = items.map((item) => nameChoices(item, products));
  return priceCart(shop, { items: chosen }, { channel: "table", isByStaff }).lines;
}

/** Older sizes and additions are known by their names, of which a request keeps only letters without accents, and digits. */
function nameChoices(item: TableOrderItem, products: readonly InventoryProduct[]): TableOrderItem {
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
