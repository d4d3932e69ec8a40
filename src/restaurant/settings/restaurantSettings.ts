/*
 * Builds the full settings of a restaurant from whatever a store has saved. The menu part is read
 * from the whole store, the rest from the raw restaurant settings inside it, and both are merged
 * into one record. Each group of fields has its own normalizer, which receives the stored value
 * untouched, so defaults and limits are changed there and not here.
 */
import { toFields } from "../../core/rules/cloudValues";
import { readRawRestaurantSettings } from "../../core/rules/restaurantMode";
import { type DeviceAdapters, normalizeDeviceAdapters } from "../devices/deviceAdapters";
import { type KitchenStation, normalizeKitchenStations } from "../kitchen/stations";
import { normalizeRestaurantLoyaltySettings, type RestaurantLoyaltySettings } from "../loyalty/restaurantLoyaltyDomain";
import { normalizeRestaurantAggregators, type RestaurantAggregatorSettings } from "./aggregators";
import { normalizeDiningRooms, type RestaurantDiningRoom } from "./diningRooms";
import { normalizeRestaurantMenuSettings, type RestaurantMenuSettings, type RestaurantSource } from "./menuSettings";
import {
  type RestaurantCapabilities,
  type RestaurantOperatingModel,
  resolveRestaurantOperatingModel,
} from "./operatingModel";

/** How a restaurant works and serves its guests. */
export interface RestaurantSettings extends RestaurantMenuSettings {
  /** The kitchen works line by line: the server can, and the restaurant wants it. */
  advancedOperationsReady: boolean;
  advancedOperationsEnabled: boolean;
  operatingModel: RestaurantOperatingModel;
  capabilities: RestaurantCapabilities;
  kitchenStations: KitchenStation[];
  diningRooms: RestaurantDiningRoom[];
  loyalty: RestaurantLoyaltySettings;
  aggregators: RestaurantAggregatorSettings;
  deviceAdapters: DeviceAdapters;
}

/**
 * Accepts null as a store too, and then gives a complete record with ordering disabled.
 */
export function normalizeRestaurantSettings(store: RestaurantSource): RestaurantSettings {
  const settings = toFields(readRawRestaurantSettings(store));
  const menu = normalizeRestaurantMenuSettings(store);
  const { model, capabilities } = resolveRestaurantOperatingModel(settings);
  // Only a stored true counts, not a text or a 1. A disabled menu turns this off whatever is
  // stored, and the switch below depends on it in turn.
  const advancedOperationsReady = menu.enabled && settings.advancedOperationsReady === true;
  // The menu settings are spread first, so a field named after them would win over a menu field of
  // the same name.
  return {
    ...menu,
    advancedOperationsReady,
    advancedOperationsEnabled: advancedOperationsReady && settings.advancedOperationsEnabled === true,
    operatingModel: model,
    capabilities,
    kitchenStations: normalizeKitchenStations(settings.kitchenStations),
    diningRooms: normalizeDiningRooms(settings.diningRooms),
    loyalty: normalizeRestaurantLoyaltySettings(settings.loyalty),
    aggregators: normalizeRestaurantAggregators(settings.aggregators),
    deviceAdapters: normalizeDeviceAdapters(settings.deviceAdapters),
  };
}
