import { toFields } from "../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../core/rules/restaurantMode";
import type { ServiceChannel } from "../goods/menu/menuData";
import { getServiceChannel } from "../goods/menu/schedulePrices";
import { readRestaurantTableContext } from "../restaurant/guest/tableAddress";
import type { StorefrontCatalog } from "./snapshot/storefrontCatalog";
import { getPrimaryWhatsAppUrl, isPublicOrderingAllowed } from "./storeContacts";
import type { CatalogLiveCheckoutSettings } from "./storefront/liveCheckoutSettings";
import type { OpenMenu } from "./storefront/restaurantDelivery/loadMenuContext";
import { readCatalogOrderTrackingRefs } from "./storefront/tracking/orderReferences";

/** How buyers can order at the moment. Without payments and without WhatsApp, they can't. */
export interface OrderingModes extends CatalogLiveCheckoutSettings {
  isOrderingEnabled: boolean;
  /**
   * True when buyers can fill a cart. That is also possible while the cloud is asked whether a restaurant takes orders.
   */
  offersCart: boolean;
  /**
   * True for guests who scanned a table's code. They ask for their bill where they order, also while the kitchen takes
   * no orders.
   */
  isAtTable: boolean;
  /** True while the cloud is asked about a restaurant. */
  isPending: boolean;
  /**
   * True when buyers can see the state of their orders. Whoever has ordered on this device also can while the store takes no
   * new ones.
   */
  isTrackingEnabled: boolean;
  /** The restaurant's present menu. Null for any other store. */
  menu: OpenMenu | null;
  /** The channel whose prices apply to a restaurant's cart. It is "delivery" if all orders are delivered. */
  serviceChannel: ServiceChannel;
  /**
   * True when buyers can pay here for what they fetch. Only those who bring an order take money at the door, so the store
   * needs another method for this.
   */
  takesPickupPayments: boolean;
  /** True when guests who came to have their order brought may also fetch it, and choose in the cart. */
  offersFetching: boolean;
}

const MOST_METHODS = 5;

/** Decides how buyers can order. The store's live settings override those that were published with the products. */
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
  // A restaurant's guests can order online whenever it delivers. At a table, nobody pays here.
  const delivers = menu?.isDeliveryMenu === true && menu.orderingEnabled;
  const paymentsEnabled = settings.paymentsEnabled || delivers;
  const isAtTable = menu?.isTableMenu === true && menu.orderingRequested && menu.tableAccessKey !== "";
  const isServing = delivers || !isRestaurantModeEnabled(catalog);
  const isAllowed = isPublicOrderingAllowed(catalog);
  const pricesDeliveries = delivers && menu.settings.deliveryPricing.enabled;
  const takesPickupPayments = settings.pickupEnabled && settings.methods.length > 0;
  // A restaurant's guests pay for what has a price. Otherwise they would fill a cart that nobody takes.
  const canPayHere = delivers ? pricesDeliveries || takesPickupPayments : paymentsEnabled;
  const isOrderingEnabled =
    isAllowed && ((isAtTable && menu.orderingEnabled) || (isServing && (whatsappEnabled || canPayHere)));
  // Without a price, a delivery is agreed on by chat. Where there is no chat, guests fetch what they pay here.
  const isFetchedOnly = delivers && !pricesDeliveries && !whatsappEnabled;
  const serviceChannel = pricesDeliveries ? "delivery" : isFetchedOnly ? "pickup" : getServiceChannel();
  return {
    ...settings,
    paymentsEnabled,
    whatsappEnabled,
    menu,
    serviceChannel,
    takesPickupPayments,
    // Who can't pay here settles it by chat.
    offersFetching:
      delivers && serviceChannel === "delivery" && settings.pickupEnabled && (whatsappEnabled || takesPickupPayments),
    methods: settings.methods.slice(0, MOST_METHODS),
    isOrderingEnabled,
    offersCart: isOrderingEnabled || (asked === undefined && isAllowed && findPromisedService(catalog).takesOrders),
    isAtTable,
    isPending: asked === undefined,
    isTrackingEnabled:
      settings.paymentsEnabled || bringsDishes(catalog, asked) || readCatalogOrderTrackingRefs(catalog.id).length > 0,
  };
}

function bringsDishes(catalog: StorefrontCatalog, asked: OpenMenu | null | undefined): boolean {
  if (asked !== undefined) return asked?.isDeliveryMenu === true && asked.orderingRequested;
  const { tableLabel, takesOrders } = findPromisedService(catalog);
  return tableLabel === "" && takesOrders;
}

/**
 * Returns what a restaurant's page shows until the cloud has answered. It uses the published settings, so that the
 * answer usually changes nothing on the page.
 */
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
