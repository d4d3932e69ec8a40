import { toFields } from "../../core/rules/cloudValues";
import {
  isRestaurantModeEnabled,
  type RestaurantStore,
  readRawRestaurantSettings,
  restaurantPilotVersion,
} from "../../core/rules/restaurantMode";
import { sanitizePlainText } from "../../core/rules/text";
import { normalizeRestaurantDeliveryPricing, type RestaurantDeliveryPricing } from "./deliveryPricing";
import { normalizeRestaurantDemandControl, type RestaurantDemandControl } from "./demandControl";
import { type GuestFlowSettings, normalizeGuestFlowSettings } from "./guestFlowSettings";
import { normalizeRestaurantLocation, type RestaurantLocation } from "./location";
import {
  normalizeMenuSchedules,
  normalizeWeeklyHours,
  type RestaurantMenuSchedule,
  type RestaurantWeeklyHours,
} from "./openingHours";
import type { RestaurantServiceMode } from "./operatingModel";
import { readServiceModes } from "./readServiceModes";

/** How a restaurant serves its guests. Every store's buyers load the code for it: what only staff need is in `restaurantSettings`. */
export interface RestaurantMenuSettings {
  /** The store is a restaurant; without it nobody can order from its menu. */
  enabled: boolean;
  pilotVersion: string;
  /** The server takes orders from the menu, and says what a delivery costs. */
  transactionalOrderingReady: boolean;
  authoritativeDeliveryQuotesReady: boolean;
  onlineOrdering: RestaurantDemandControl;
  /** Guests order at their table, or from home. */
  selfOrderingEnabled: boolean;
  deliveryOrderingEnabled: boolean;
  manualRefreshOnly: boolean;
  categoriesFirst: boolean;
  location: RestaurantLocation;
  deliveryPricing: RestaurantDeliveryPricing;
  weeklyHours: RestaurantWeeklyHours;
  menuSchedules: RestaurantMenuSchedule[];
  guestFlow: GuestFlowSettings;
  supportedServiceModes: RestaurantServiceMode[];
}

/** A store's record, its settings, or a published catalog. */
export type RestaurantSource = (RestaurantStore & { location?: unknown }) | null | undefined;

export function normalizeRestaurantMenuSettings(store: RestaurantSource): RestaurantMenuSettings {
  const settings = toFields(readRawRestaurantSettings(store));
  const enabled = isRestaurantModeEnabled(store);
  return {
    enabled,
    pilotVersion: sanitizePlainText(settings.pilotVersion, 60) || restaurantPilotVersion,
    transactionalOrderingReady: enabled && settings.transactionalOrderingReady === true,
    authoritativeDeliveryQuotesReady: enabled && settings.authoritativeDeliveryQuotesReady === true,
    onlineOrdering: normalizeRestaurantDemandControl(settings.onlineOrdering),
    selfOrderingEnabled: enabled && settings.selfOrderingEnabled !== false,
    deliveryOrderingEnabled: enabled && settings.deliveryOrderingEnabled !== false,
    manualRefreshOnly: settings.manualRefreshOnly !== false,
    categoriesFirst: settings.categoriesFirst !== false,
    location: normalizeRestaurantLocation(settings.location ?? store?.location),
    deliveryPricing: normalizeRestaurantDeliveryPricing(settings.deliveryPricing),
    weeklyHours: normalizeWeeklyHours(settings.weeklyHours),
    menuSchedules: normalizeMenuSchedules(settings.menuSchedules),
    guestFlow: normalizeGuestFlowSettings(settings.guestFlow),
    supportedServiceModes: readServiceModes(settings.supportedServiceModes),
  };
}
