import { createProductPreparer } from "../../src/catalog/snapshot/offeredProducts";
import { readDishMenu } from "../../src/catalog/snapshot/restaurantMenu";
import { listPublishedAddons, listPublishedPrices } from "../../src/catalog/snapshot/snapshotProducts";
import { fingerprintPayload } from "../../src/core/rules/fingerprint";
import { isRestaurantModeEnabled } from "../../src/core/rules/restaurantMode";
import type { DishAvailability, MenuAvailability } from "../../src/goods/menu/menuAvailability";
import { isPublicProduct } from "../../src/goods/model/publicProduct";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { findCatalogStore } from "../publishedStores";
import { saveDish, setSoldOut } from "../restaurant/menuProfiles";
import { openRestaurant, requireCapability } from "../restaurant/openRestaurant";
import { recordWaste } from "../restaurant/waste";
import { settingsKeeper } from "../rights/profileRights";
import { listKitchenProducts } from "../stock/kitchens";

/** Keeps what a restaurant says about its dishes and their ingredients, and tells guests what they may know of it. */
export const restaurantMenuFunctions: FunctionGroup = {
  restaurantGastronomySaveProduct(request, call) {
    return saveDish(openRestaurant(request, call, [settingsKeeper]), request);
  },
  /** Marks a dish as sold out. The cook who finds the pot empty may do this, and so may the cashier who hears of it. */
  restaurantGastronomySetSoldOut(request, call) {
    const staff = openRestaurant(request, call);
    if (!settingsKeeper(staff.profile)) requireCapability(staff, "update", "cashier");
    return setSoldOut(staff, request);
  },
  restaurantGastronomyRecordWaste(request, call) {
    const staff = openRestaurant(request, call);
    if (!settingsKeeper(staff.profile)) requireCapability(staff, "update");
    return recordWaste(staff, request);
  },
  restaurantPublicMenuAvailability(request, call) {
    const products = listDishes(call, readText(request, "catalogId"));
    // Menus needn't be updated when there is one portion less, as long as some are left.
    const news = products.map(({ stock, ...dish }) => dish);
    const version = fingerprintPayload(news, "menu");
    // Each open menu asks every minute, and most minutes nothing has changed.
    return { version, products: request.version === version ? [] : products } satisfies MenuAvailability;
  },
};

/** Lists the dishes of a restaurant. Empty for any other store, whose catalog already says everything. */
function listDishes(call: FunctionCall, catalogId: string): DishAvailability[] {
  const place = findCatalogStore(call, catalogId);
  const store = call.accountDocuments(place.ownerUid).get("stores", place.storeId);
  if (!store || !isRestaurantModeEnabled(store)) return [];
  const items = listKitchenProducts(call.draft, place);
  return items
    .filter(isPublicProduct)
    .map(createProductPreparer({ record: store, items }))
    .map((product) => ({
      ...product,
      prices: listPublishedPrices(product),
      restaurantMenu: readDishMenu(product, listPublishedAddons(product)),
    }))
    .map(({ id, stock, restaurantSoldOut, restaurantMenu, price, prices }) => ({
      productId: id,
      stock: Number(stock) || 0,
      restaurantSoldOut: restaurantSoldOut === true,
      // What was read of the kitchen before prices were part of it has none.
      ...(price !== undefined && { prices }),
      // Includes the prices for each place and time, so that guests read what they will pay, whenever the menu was
      // published.
      ...(restaurantMenu && { restaurantMenu }),
    }));
}
