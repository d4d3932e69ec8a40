import { isPublicProduct } from "../../src/catalog/publicProducts";
import { createProductPreparer, readCatalogSource } from "../../src/catalog/snapshot/buildSnapshot";
import { mapRestaurantMenu } from "../../src/catalog/snapshot/restaurantMenu";
import type { StoreRecord } from "../../src/core/rules/accountRecords";
import { toFields } from "../../src/core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import type { InventoryProduct } from "../../src/inventory/model/productRecord";
import type { DishAvailability, MenuAvailability } from "../../src/restaurant/menu/menuAvailability";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";

/** What a restaurant's guests may know of its kitchen. */
export const restaurantMenuFunctions: FunctionGroup = {
  restaurantPublicMenuAvailability(request, call) {
    const products = listDishes(call, readText(request, "catalogId"));
    return { version: new Date().toISOString(), products } satisfies MenuAvailability;
  },
};

/** None of a store that is no restaurant: its catalog says all there is to know. */
function listDishes(call: FunctionCall, catalogId: string): DishAvailability[] {
  const { ownerUid, storeId } = findCatalogStore(call, catalogId);
  const account = call.accountDocuments(ownerUid);
  const store: StoreRecord = { ...account.get("stores", storeId), id: storeId };
  if (!isRestaurantModeEnabled(store)) return [];
  const inventoryItems = account.list("inventory").map(([id, product]) => ({ ...product, id }) as InventoryProduct);
  const source = readCatalogSource({ store, inventoryItems });
  return source.items
    .filter(isPublicProduct)
    .map(createProductPreparer(source))
    .map(({ id, stock, restaurantSoldOut, restaurantMenu }) => ({
      productId: id,
      stock: Number(stock) || 0,
      restaurantSoldOut: restaurantSoldOut === true,
      ...(restaurantMenu && { restaurantMenu: mapRestaurantMenu(toFields(restaurantMenu)) }),
    }));
}
