/*
 * Writes back the normalized form of selected restaurant settings when a store is saved. It has no
 * values of its own: reading gives an empty object, and writing works from the store alone.
 */
import { toFields } from "../../core/rules/cloudValues";
import { isRestaurantModeEnabled } from "../../core/rules/restaurantMode";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { normalizeRestaurantSettings } from "./restaurantSettings";

/** Saves the settings in the form in which guests and other devices read them, without half-typed entries. */
export const savedRestaurantSettings: SettingsGroup<object> = {
  read: () => ({}),
  write(_values, store) {
    // An empty patch leaves stores in other modes without restaurant fields.
    if (!isRestaurantModeEnabled(store)) return {};
    const settings = normalizeRestaurantSettings(store);
    const { location, deliveryPricing, supportedServiceModes, weeklyHours, diningRooms, menuSchedules, aggregators } =
      settings;
    // Stored fields come first, so those not listed here are kept as they are.
    return {
      restaurant: {
        ...toFields(store.restaurant),
        location,
        deliveryPricing,
        supportedServiceModes,
        weeklyHours,
        diningRooms,
        menuSchedules,
        aggregators,
      },
    };
  },
};
