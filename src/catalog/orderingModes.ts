import { isRestaurantModeEnabled } from "../core/rules/restaurantMode";
import type { ServiceChannel } from "../goods/menu/menuData";
import { getServiceChannel } from "../goods/menu/schedulePrices";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";
import { getPrimaryWhatsAppUrl, isPublicOrderingAllowed } from "./storeContacts";
import type { CatalogLiveCheckoutSettings } from "./storefront/liveCheckoutSettings";
import type { OpenMenu } from "./storefront/restaurantDelivery/loadMenuContext";

/** How buyers can order right now. Without payments and without WhatsApp a cart leads nowhere. */
export interface OrderingModes extends CatalogLiveCheckoutSettings {
  isOrderingEnabled: boolean;
  /** A restaurant is still being asked. */
  isPending: boolean;
  /** Buyers can see how far their orders are, also while the store takes no new ones. */
  isTrackingEnabled: boolean;
  /** Of a restaurant. */
  menu: OpenMenu | null;
  /** By whose prices a restaurant's cart is charged: those at the door, where everything is brought there. */
  serviceChannel: ServiceChannel;
}

const MOST_METHODS = 5;

/** What the store has said since counts more than what it published with its products. */
export function resolveOrderingModes(
  catalog: StorefrontCatalog,
  live: CatalogLiveCheckoutSettings | null,
  asked: OpenMenu | null | undefined,
): OrderingModes {
  const menu = asked ?? null;
  const settings = live ?? {
    paymentsEnabled: catalog.catalogCheckoutEnabled || catalog.catalogPaymentsEnabled,
    methods: catalog.catalogCheckoutMethods,
    whatsappEnabled: catalog.catalogWhatsAppCheckoutEnabled,
    pickupEnabled: catalog.catalogPickupEnabled,
  };
  const whatsappEnabled = settings.whatsappEnabled && getPrimaryWhatsAppUrl(catalog) !== "";
  // A restaurant's guests order online whenever it brings them their dishes. At a table nobody pays here.
  const delivers = menu?.isDeliveryMenu === true && menu.orderingEnabled;
  const paymentsEnabled = settings.paymentsEnabled || delivers;
  const isAtTable = menu?.isTableMenu === true && menu.orderingEnabled;
  const isServing = delivers || !isRestaurantModeEnabled(catalog);
  return {
    ...settings,
    paymentsEnabled,
    whatsappEnabled,
    menu,
    serviceChannel: delivers && menu.settings.deliveryPricing.enabled ? "delivery" : getServiceChannel(),
    methods: settings.methods.slice(0, MOST_METHODS),
    isOrderingEnabled:
      isPublicOrderingAllowed(catalog) && (isAtTable || (isServing && (whatsappEnabled || paymentsEnabled))),
    isPending: asked === undefined,
    isTrackingEnabled: settings.paymentsEnabled || (menu?.isDeliveryMenu === true && menu.orderingRequested),
  };
}
