import { toFields } from "../../core/rules/cloudValues";
import {
  isRestaurantModeEnabled,
  type RestaurantStore,
  readRawRestaurantSettings,
  restaurantPilotVersion,
} from "../../core/rules/restaurantMode";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { normalizeRestaurantDeliveryPricing, type RestaurantDeliveryPricing } from "./deliveryPricing";
import { normalizeRestaurantDemandControl, type RestaurantDemandControl } from "./demandControl";
import { type GuestFlowSettings, normalizeGuestFlowSettings } from "./guestFlow";
import { normalizeRestaurantLocation, type RestaurantLocation } from "./location";
import {
  normalizeMenuSchedules,
  normalizeWeeklyHours,
  type RestaurantMenuSchedule,
  type RestaurantWeeklyHours,
} from "./openingHours";

const SERVICE_MODES = ["table", "pickup", "delivery"] as const;

type RestaurantServiceMode = (typeof SERVICE_MODES)[number];

/** How a restaurant serves its guests. */
interface RestaurantSettings {
  /** The store is a restaurant; without it nobody can order from its menu. */
  enabled: boolean;
  pilotVersion: string;
  /** The server takes orders from the menu, and says what a delivery costs. */
  transactionalOrderingReady: boolean;
  authoritativeDeliveryQuotesReady: boolean;
  /** Guests order at their table, or from home. */
  selfOrderingEnabled: boolean;
  deliveryOrderingEnabled: boolean;
  manualRefreshOnly: boolean;
  categoriesFirst: boolean;
  location: RestaurantLocation;
  deliveryPricing: RestaurantDeliveryPricing;
  supportedServiceModes: RestaurantServiceMode[];
  onlineOrdering: RestaurantDemandControl;
  weeklyHours: RestaurantWeeklyHours;
  menuSchedules: RestaurantMenuSchedule[];
  guestFlow: GuestFlowSettings;
}

/** From a store's record, its settings or a published catalog. */
export function normalizeRestaurantSettings(
  store: (RestaurantStore & { location?: unknown }) | null | undefined,
): RestaurantSettings {
  const settings = toFields(readRawRestaurantSettings(store));
  const enabled = isRestaurantModeEnabled(store);
  return {
    enabled,
    pilotVersion: sanitizePlainText(settings.pilotVersion, 60) || restaurantPilotVersion,
    transactionalOrderingReady: enabled && settings.transactionalOrderingReady === true,
    authoritativeDeliveryQuotesReady: enabled && settings.authoritativeDeliveryQuotesReady === true,
    selfOrderingEnabled: enabled && settings.selfOrderingEnabled !== false,
    deliveryOrderingEnabled: enabled && settings.deliveryOrderingEnabled !== false,
    manualRefreshOnly: settings.manualRefreshOnly !== false,
    categoriesFirst: settings.categoriesFirst !== false,
    location: normalizeRestaurantLocation(settings.location ?? store?.location),
    deliveryPricing: normalizeRestaurantDeliveryPricing(settings.deliveryPricing),
    supportedServiceModes: normalizeServiceModes(settings.supportedServiceModes),
    onlineOrdering: normalizeRestaurantDemandControl(settings.onlineOrdering),
    weeklyHours: normalizeWeeklyHours(settings.weeklyHours),
    menuSchedules: normalizeMenuSchedules(settings.menuSchedules),
    guestFlow: normalizeGuestFlowSettings(settings.guestFlow),
  };
}

/** A restaurant that never chose serves tables and delivers. */
function normalizeServiceModes(stored: unknown): RestaurantServiceMode[] {
  const chosen = asArray(stored).map((mode) => sanitizePlainText(mode, 30).toLowerCase());
  if (chosen.length === 0) return ["table", "delivery"];
  return [...new Set(chosen)].flatMap((mode) => SERVICE_MODES.find((known) => known === mode) ?? []);
}
