import { buyersClient } from "../../../core/backend/buyersClient";
import { toFields } from "../../../core/rules/cloudValues";
import type { RestaurantStore } from "../../../core/rules/restaurantMode";
import { type RestaurantMenuContext, resolveRestaurantMenuContext } from "../../../restaurant/guest/menuContext";

/** Asks the cloud what the restaurant can do for its guests at the moment. Without an answer they look at the dishes. */
export async function loadRestaurantMenuContext(
  catalog: RestaurantStore & { id: string },
): Promise<RestaurantMenuContext> {
  const request = { catalogId: catalog.id };
  const [kitchen, map] = await Promise.all(
    [buyersClient.restaurantRuntimeCapabilities(request), buyersClient.restaurantGeoRuntimeCapabilities(request)].map(
      (answer) => answer.then(toFields, () => null),
    ),
  );
  const authoritativeDeliveryQuotes = map?.verified === true && map.authoritativeDeliveryQuotes === true;
  const capabilities = kitchen && { ...kitchen, authoritativeDeliveryQuotes };
  return resolveRestaurantMenuContext(catalog, { capabilities });
}
