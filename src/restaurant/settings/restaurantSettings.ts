import { toFields } from "../../core/rules/cloudValues";
import {
  isRestaurantModeEnabled,
  type RestaurantStore,
  readRawRestaurantSettings,
  restaurantPilotVersion,
} from "../../core/rules/restaurantMode";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { type DeviceAdapters, normalizeDeviceAdapters } from "../devices/deviceAdapters";
import { type GuestFlowSettings, normalizeGuestFlowSettings } from "../guest/guestFlow";
import { type KitchenStation, normalizeKitchenStations } from "../kitchen/stations";
import { normalizeRestaurantLoyaltySettings, type RestaurantLoyaltySettings } from "../loyalty/loyaltySettings";
import { normalizeRestaurantAggregators, type RestaurantAggregatorSettings } from "./aggregators";
import { normalizeRestaurantDeliveryPricing, type RestaurantDeliveryPricing } from "./deliveryPricing";
import { normalizeRestaurantDemandControl, type RestaurantDemandControl } from "./demandControl";
import { normalizeDiningRooms, type RestaurantDiningRoom } from "./diningRooms";
import { normalizeRestaurantLocation, type RestaurantLocation } from "./location";
import {
  normalizeMenuSchedules,
  normalizeWeeklyHours,
  type RestaurantMenuSchedule,
  type RestaurantWeeklyHours,
} from "./openingHours";
import {
  type RestaurantCapabilities,
  type RestaurantOperatingModel,
  type RestaurantServiceMode,
  resolveRestaurantOperatingModel,
} from "./operatingModel";

const SERVICE_MODES: readonly RestaurantServiceMode[] = ["table", "pickup", "delivery"];

/** How a restaurant works and serves its guests. */
export interface RestaurantSettings {
  /** The store is a restaurant; without it nobody can order from its menu. */
  enabled: boolean;
  pilotVersion: string;
  /** The server takes orders from the menu, and says what a delivery costs. */
  transactionalOrderingReady: boolean;
  authoritativeDeliveryQuotesReady: boolean;
  /** The kitchen works line by line: the server can, and the restaurant wants it. */
  advancedOperationsReady: boolean;
  advancedOperationsEnabled: boolean;
  operatingModel: RestaurantOperatingModel;
  capabilities: RestaurantCapabilities;
  onlineOrdering: RestaurantDemandControl;
  /** Guests order at their table, or from home. */
  selfOrderingEnabled: boolean;
  deliveryOrderingEnabled: boolean;
  manualRefreshOnly: boolean;
  categoriesFirst: boolean;
  location: RestaurantLocation;
  deliveryPricing: RestaurantDeliveryPricing;
  kitchenStations: KitchenStation[];
  weeklyHours: RestaurantWeeklyHours;
  diningRooms: RestaurantDiningRoom[];
  menuSchedules: RestaurantMenuSchedule[];
  guestFlow: GuestFlowSettings;
  loyalty: RestaurantLoyaltySettings;
  aggregators: RestaurantAggregatorSettings;
  deviceAdapters: DeviceAdapters;
  supportedServiceModes: RestaurantServiceMode[];
}

/** From a store's record, its settings or a published catalog. */
export function normalizeRestaurantSettings(
  store: (RestaurantStore & { location?: unknown }) | null | undefined,
): RestaurantSettings {
  const settings = toFields(readRawRestaurantSettings(store));
  const enabled = isRestaurantModeEnabled(store);
  const { model, capabilities } = resolveRestaurantOperatingModel(settings);
  const advancedOperationsReady = enabled && settings.advancedOperationsReady === true;
  return {
    enabled,
    pilotVersion: sanitizePlainText(settings.pilotVersion, 60) || restaurantPilotVersion,
    transactionalOrderingReady: enabled && settings.transactionalOrderingReady === true,
    authoritativeDeliveryQuotesReady: enabled && settings.authoritativeDeliveryQuotesReady === true,
    advancedOperationsReady,
    advancedOperationsEnabled: advancedOperationsReady && settings.advancedOperationsEnabled === true,
    operatingModel: model,
    capabilities,
    onlineOrdering: normalizeRestaurantDemandControl(settings.onlineOrdering),
    selfOrderingEnabled: enabled && settings.selfOrderingEnabled !== false,
    deliveryOrderingEnabled: enabled && settings.deliveryOrderingEnabled !== false,
    manualRefreshOnly: settings.manualRefreshOnly !== false,
    categoriesFirst: settings.categoriesFirst !== false,
    location: normalizeRestaurantLocation(settings.location ?? store?.location),
    deliveryPricing: normalizeRestaurantDeliveryPricing(settings.deliveryPricing),
    kitchenStations: normalizeKitchenStations(settings.kitchenStations),
    weeklyHours: normalizeWeeklyHours(settings.weeklyHours),
    diningRooms: normalizeDiningRooms(settings.diningRooms),
    menuSchedules: normalizeMenuSchedules(settings.menuSchedules),
    guestFlow: normalizeGuestFlowSettings(settings.guestFlow),
    loyalty: normalizeRestaurantLoyaltySettings(settings.loyalty),
    aggregators: normalizeRestaurantAggregators(settings.aggregators),
    deviceAdapters: normalizeDeviceAdapters(settings.deviceAdapters),
    supportedServiceModes: normalizeServiceModes(settings.supportedServiceModes),
  };
}

/** A restaurant that never chose serves tables and delivers. */
function normalizeServiceModes(stored: unknown): RestaurantServiceMode[] {
  const chosen = asArray(stored).map((mode) => sanitizePlainText(mode, 30).toLowerCase());
  if (chosen.length === 0) return ["table", "delivery"];
  return [...new Set(chosen)].flatMap((mode) => SERVICE_MODES.find((known) => known === mode) ?? []);
}
