import type { AggregatorReadiness } from "../../src/restaurant/aggregators/aggregatorReadiness";
import { listRoutableProducts } from "../../src/restaurant/kitchen/routeEdits";
import { normalizeRestaurantAggregators, type RestaurantAggregator } from "../../src/restaurant/settings/aggregators";
import type { FunctionGroup } from "../functionCall";
import { openRestaurant } from "../restaurant/openRestaurant";
import { settingsKeeper } from "../rights/profileRights";
import { listKitchenProducts } from "../stock/kitchens";

/** Tells how far a restaurant has prepared its link to the delivery platforms. */
export const restaurantAggregatorFunctions: FunctionGroup = {
  restaurantAggregatorReadiness(request, call) {
    const { draft, place, settings } = openRestaurant(request, call, [settingsKeeper]);
    const menu = new Set(listRoutableProducts(listKitchenProducts(draft, place)).map(({ id }) => id));
    const { providers } = normalizeRestaurantAggregators(settings.aggregators);
    return { readiness: { providers: providers.map((provider) => checkProvider(provider, menu)) } };
  },
};

/** Checks one platform. None is connected yet, since each first asks for an agreement and for keys of its own. */
function checkProvider(
  { id, requested, mappings }: RestaurantAggregator,
  menu: ReadonlySet<string>,
): AggregatorReadiness {
  const mapped = new Set(mappings.map(({ productId }) => productId).filter((productId) => menu.has(productId)));
  const providerIds = mappings.map(({ providerProductId }) => providerProductId);
  return {
    id,
    connectionStatus: requested ? "provider_onboarding_required" : "not_requested",
    // Rounded down, so that only a complete menu reaches 100.
    mappingCoveragePercent: menu.size === 0 ? 0 : Math.floor((mapped.size * 100) / menu.size),
    duplicateProviderIds: [...new Set(providerIds.filter((known, position) => providerIds.indexOf(known) < position))],
    ready: false,
  };
}
