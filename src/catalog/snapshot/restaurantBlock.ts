import type { Fields } from "../../core/rules/cloudValues";
import { normalizeRestaurantMenuSettings } from "../../restaurant/settings/menuSettings";
import {
  PUBLIC_DAY_HOURS_FIELDS,
  PUBLIC_DELIVERY_BAND_FIELDS,
  PUBLIC_DELIVERY_PRICING_FIELDS,
  PUBLIC_DELIVERY_ZONE_FIELDS,
  PUBLIC_GUEST_FLOW_FIELDS,
  PUBLIC_LOCATION_FIELDS,
  PUBLIC_MENU_SCHEDULE_FIELDS,
  PUBLIC_ONLINE_ORDERING_FIELDS,
  PUBLIC_RESTAURANT_FIELDS,
} from "./publicFields";
import { compactRecord, pickFields } from "./snapshotValues";

/**
 * Returns how a restaurant serves its guests. Undefined for any other store. The restaurant's settings also contain
 * what its staff need in the kitchen and for deliveries, so each block only includes the fields that guests may read.
 */
export function buildPublicRestaurantSettings(record: Fields): Fields | undefined {
  const settings = normalizeRestaurantMenuSettings(record);
  if (!settings.enabled) return undefined;
  const { deliveryPricing, weeklyHours, menuSchedules } = settings;
  const days = Object.entries(weeklyHours).map(([day, hours]) => [day, pickFields(hours, PUBLIC_DAY_HOURS_FIELDS)]);
  return pickFields(
    {
      ...settings,
      location: compactRecord(pickFields(settings.location, PUBLIC_LOCATION_FIELDS)),
      deliveryPricing: compactRecord({
        ...pickFields(deliveryPricing, PUBLIC_DELIVERY_PRICING_FIELDS),
        bands: deliveryPricing.bands.map((band) => pickFields(band, PUBLIC_DELIVERY_BAND_FIELDS)),
        zones: deliveryPricing.zones.map((zone) => pickFields(zone, PUBLIC_DELIVERY_ZONE_FIELDS)),
      }),
      weeklyHours: Object.fromEntries(days),
      menuSchedules: menuSchedules.map((schedule) => pickFields(schedule, PUBLIC_MENU_SCHEDULE_FIELDS)),
      guestFlow: compactRecord(pickFields(settings.guestFlow, PUBLIC_GUEST_FLOW_FIELDS)),
      onlineOrdering: pickFields(settings.onlineOrdering, PUBLIC_ONLINE_ORDERING_FIELDS),
    },
    PUBLIC_RESTAURANT_FIELDS,
  );
}
