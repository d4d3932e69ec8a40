import { isPublicProduct } from "../../src/catalog/publicProducts";
import { createProductPreparer } from "../../src/catalog/snapshot/offeredProducts";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import type { DishAvailability, MenuAvailability } from "../../src/goods/menu/menuAvailability";
import type { InventoryProduct } from "../../src/goods/model/productRecord";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";

/** What a restaurant's guests may know of its kitchen. */
export const restaurantMenuFunctions: FunctionGroup = {
  restaurantPublicMenuAvailability(request, call) {
    const products = listDishes(call, readText(request, "catalogId"));
    return { version: call.now, products } satisfies MenuAvailability;
  },
};

/** None of a store that is no restaurant: its catalog says all there is to know. */
function listDishes(call: FunctionCall, catalogId: string): DishAvailability[] {
  const { ownerUid, storeId } = findCatalogStore(call, catalogId);
  const account = call.accountDocuments(ownerUid);
  const store: StoreRecord = { ...account.get("stores", storeId), id: storeId };
  if (!isRestaurantModeEnabled(store)) return [];
  const items = account
    .listWhole("inventory", "listDishes")
    .map(([id, product]) => ({ ...product, id }) as InventoryProduct)
    .filter((product) => product.storeId === storeId);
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
