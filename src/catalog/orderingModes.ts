import { toFields } from "../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../core/rules/restaurantMode";
import type { ServiceChannel } from "../goods/menu/menuData";
import { getServiceChannel } from "../goods/menu/schedulePrices";
import { readRestaurantTableContext } from "../restaurant/guest/tableAddress";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";
import { getPrimaryWhatsAppUrl, isPublicOrderingAllowed } from "./storeContacts";
import type { CatalogLiveCheckoutSettings } from "./storefront/liveCheckoutSettings";
import type { OpenMenu } from "./storefront/restaurantDelivery/loadMenuContext";

/** How buyers can order right now. Without payments and without WhatsApp a cart leads nowhere. */
export interface OrderingModes extends CatalogLiveCheckoutSettings {
  isOrderingEnabled: boolean;
  /** Buyers can put something into a cart: also while a restaurant is asked whether it takes orders right now. */
  offersCart: boolean;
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
  const isAllowed = isPublicOrderingAllowed(catalog);
  const isOrderingEnabled = isAllowed && (isAtTable || (isServing && (whatsappEnabled || paymentsEnabled)));
  return {
    ...settings,
    paymentsEnabled,
    whatsappEnabled,
    menu,
    serviceChannel: delivers && menu.settings.deliveryPricing.enabled ? "delivery" : getServiceChannel(),
    methods: settings.methods.slice(0, MOST_METHODS),
    isOrderingEnabled,
    offersCart: isOrderingEnabled || (asked === undefined && isAllowed && findPromisedService(catalog).takesOrders),
    isPending: asked === undefined,
    isTrackingEnabled: settings.paymentsEnabled || bringsDishes(catalog, asked),
  };
}

function bringsDishes(catalog: StorefrontCatalog, asked: OpenMenu | null | undefined): boolean {
  if (asked !== undefined) return asked?.isDeliveryMenu === true && asked.orderingRequested;
  const { tableLabel, takesOrders } = findPromisedService(catalog);
  return tableLabel === "" && takesOrders;
}

/** What a restaurant's page shows until the cloud has answered: as it was published, since nothing is to move by that answer. */
export function findPromisedService(catalog: StorefrontCatalog): { tableLabel: string; takesOrders: boolean } {
  const { serviceMode, tableCode } = readRestaurantTableContext();
  const { selfOrderingEnabled, deliveryOrderingEnabled } = toFields(catalog.restaurant);
  const isAtTable = serviceMode === "table" && tableCode !== "";
  return {
    tableLabel: isAtTable ? `Mesa ${tableCode}` : "",
    takesOrders:
      isRestaurantModeEnabled(catalog) && (isAtTable ? selfOrderingEnabled : deliveryOrderingEnabled) === true,
  };
}
