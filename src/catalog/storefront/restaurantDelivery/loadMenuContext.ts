import { buyersClient } from "../../../core/backend/buyersClient";
import { toFields } from "../../../core/rules/cloudValues";
import type { RestaurantStore } from "../../../core/rules/restaurantMode";
import { type RestaurantMenuContext, resolveRestaurantMenuContext } from "../../../restaurant/guest/menuContext";
import { readRestaurantTableContext } from "../../../restaurant/guest/tableAddress";
import type { TableVisit } from "../restaurantTable/tableVisit";

/** A restaurant's menu as this guest has it open. */
export interface OpenMenu extends RestaurantMenuContext {
  /** Of whoever scanned a table's code. */
  visit: TableVisit | null;
}

/** Asks the cloud what the restaurant can do for its guests at the moment. Without an answer they look at the dishes. */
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

/** Null for whoever orders from elsewhere. */
async function openVisit(catalogId: string): Promise<TableVisit | null> {
  const { serviceMode, tableCode, accessKey } = readRestaurantTableContext();
  if (serviceMode !== "table" || !tableCode) return null;
  const { openTableVisit } = await import("../restaurantTable/tableVisit");
  return openTableVisit({ catalogId, tableCode, printedKey: accessKey });
}
