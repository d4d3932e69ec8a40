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
  /** The record of the store, or of the catalog. */
  record: RestaurantStore;
  /** All products, including those that no catalog shows, because other products are made of them. */
  items: readonly InventoryProduct[];
}

/**
 * Returns the function that prepares a product as it is offered now: with the stock that its components allow, and in a
 * restaurant with the settings of the menu.
 */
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
