import {
  isRestaurantModeEnabled,
  type RestaurantStore,
  readRawRestaurantSettings,
} from "../../core/rules/restaurantMode";
import { applyGastronomyProfileToProduct } from "../../goods/menu/dishOffer";
import { filterComponentGroups } from "../../goods/model/itemKinds";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { applyComponentStock } from "./componentStock";

interface OfferedProductsSource {
  /** The store's or the catalog's. */
  record: RestaurantStore;
  /** Also what no catalog shows: other products are made of it. */
  items: readonly InventoryProduct[];
}

/** As it is offered now: with the stock of what it is made of, and in a restaurant as its menu has it. */
export function createProductPreparer({
  record,
  items,
}: OfferedProductsSource): (product: InventoryProduct) => InventoryProduct {
  const componentGroups = filterComponentGroups(items);
  const restaurant = readRawRestaurantSettings(record);
  const isRestaurant = isRestaurantModeEnabled(record);
  return (product) => {
    const stocked = applyComponentStock(product, componentGroups);
    return isRestaurant ? applyGastronomyProfileToProduct({ product: stocked, restaurant, inventory: items }) : stocked;
  };
}
