import { createProductPreparer } from "../../src/catalog/snapshot/offeredProducts";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import type { DishAvailability, MenuAvailability } from "../../src/goods/menu/menuAvailability";
import { isPublicProduct } from "../../src/goods/model/publicProduct";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { listKitchenProducts } from "../stock/kitchens";

/** What a restaurant's guests may know of its kitchen. */
export const restaurantMenuFunctions: FunctionGroup = {
  restaurantPublicMenuAvailability(request, call) {
    const products = listDishes(call, readText(request, "catalogId"));
    return { version: call.now, products } satisfies MenuAvailability;
  },
};

/** None of a store that is no restaurant: its catalog says all there is to know. */
function listDishes(call: FunctionCall, catalogId: string): DishAvailability[] {
  const place = findCatalogStore(call, catalogId);
  const store = call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  if (!store || !isRestaurantModeEnabled(store)) return [];
  const items = listKitchenProducts(call.draft, place);
  return items
    .filter(isPublicProduct)
    .map(createProductPreparer({ record: store, items }))
    .map(({ id, stock, restaurantSoldOut, restaurantMenu }) => ({
      productId: id,
      stock: Number(stock) || 0,
      restaurantSoldOut: restaurantSoldOut === true,
      ...(restaurantMenu && { restaurantMenu: { availabilityReason: restaurantMenu.availabilityReason } }),
    }));
}
