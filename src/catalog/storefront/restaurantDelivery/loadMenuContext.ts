import { buyersClient } from "../../../core/backend/buyersClient";
import { toFields } from "../../../core/rules/cloudValues";
import type { RestaurantStore } from "../../../core/rules/restaurantMode";
import { type RestaurantMenuContext, resolveRestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { readRestaurantTableContext } from "../../../restaurant/guest/tableAddress";
import type { TableVisit } from "../restaurantTable/tableVisit";

/** A restaurant's menu, as it is open for this guest. */
export interface OpenMenu extends RestaurantMenuContext {
  /** The visit of a guest who scanned a table's code. Null for any other guest. */
  visit: TableVisit | null;
}

/**
 * Asks the cloud what the restaurant offers its guests at the moment. Without an answer they can only look at the
 * dishes.
 */
export async function loadRestaurantMenuContext(catalog: RestaurantStore & { id: string }): Promise<OpenMenu> {
  const request = { catalogId: catalog.id };
  const [visit, kitchen, map] = await Promise.all([
    openVisit(catalog.id),
    buyersClient.restaurantRuntimeCapabilities(request).then(toFields, () => null),
    buyersClient.restaurantGeoRuntimeCapabilities(request).then(toFields, () => null),
  ]);
  const authoritativeDeliveryQuotes = map?.verified === true && map.authoritativeDeliveryQuotes === true;
  const capabilities = kitchen && { ...kitchen, authoritativeDeliveryQuotes };
  return { ...resolveRestaurantMenuContext(catalog, { capabilities, tableAccessKey: visit?.getAccessKey() }), visit };
}

/** Returns null for guests who aren't at a table. */
async function openVisit(catalogId: string): Promise<TableVisit | null> {
  const { serviceMode, tableCode, accessKey } = readRestaurantTableContext();
  if (serviceMode !== "table" || !tableCode) return null;
  const { openTableVisit } = await import("../restaurantTable/tableVisit");
  return openTableVisit({ catalogId, tableCode, printedKey: accessKey });
}
