import { isRestaurantModeEnabled } from "../core/rules/restaurantMode";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";
import { getPrimaryWhatsAppUrl, isPublicOrderingAllowed } from "./storeContacts";
import type { CatalogLiveCheckoutSettings } from "./storefront/liveCheckoutSettings";

/** How buyers can order right now. Without payments and without WhatsApp a cart leads nowhere. */
export interface OrderingModes extends CatalogLiveCheckoutSettings {
  isOrderingEnabled: boolean;
}

const MOST_METHODS = 5;

/** What the store has said since counts more than what it published with its products. */
export function resolveOrderingModes(
  catalog: StorefrontCatalog,
  live: CatalogLiveCheckoutSettings | null,
): OrderingModes {
  const settings = live ?? {
    paymentsEnabled: catalog.catalogCheckoutEnabled || catalog.catalogPaymentsEnabled,
    methods: catalog.catalogCheckoutMethods,
    whatsappEnabled: catalog.catalogWhatsAppCheckoutEnabled,
    pickupEnabled: catalog.catalogPickupEnabled,
  };
  const whatsappEnabled = settings.whatsappEnabled && getPrimaryWhatsAppUrl(catalog) !== "";
  const leadsSomewhere = whatsappEnabled || settings.paymentsEnabled;
  return {
    ...settings,
    whatsappEnabled,
    methods: settings.methods.slice(0, MOST_METHODS),
    // A restaurant's kitchen says first whether it takes orders.
    isOrderingEnabled: isPublicOrderingAllowed(catalog) && leadsSomewhere && !isRestaurantModeEnabled(catalog),
  };
}
