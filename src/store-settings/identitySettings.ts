import type { StoreRecord } from "../core/rules/accountRecords";
import { type Fields, toFields } from "../core/rules/cloudValues";
import { normalizeHexColor } from "../core/rules/colours";
import {
  isRestaurantModeEnabled,
  readRawRestaurantSettings,
  restaurantPilotVersion,
} from "../core/rules/restaurantMode";
import { getStoreCountryLabel, normalizeStoreCountryCode } from "../core/rules/storeCountry";
import { hasPublicCatalog } from "../core/rules/storeStatus";
import { toLowerText, toText } from "../core/rules/text";
import { normalizeStoreSlug } from "../core/settings/storeAddresses";
import type { SettingsGroup } from "./settingsGroup";

/** What the store is, and the colour in which buyers see it. */
export interface IdentityValues {
  /** Renamed in the list of stores, not here. */
  name: string;
  address: string;
  countryCode: string;
  businessType: string;
  /** All that makes a restaurant of it. Its members are changed one by one. */
  restaurant: Fields;
  catalogAccentColor: string;
}

export const identitySettings: SettingsGroup<IdentityValues> = {
  read: (store) => ({
    name: toText(store.name),
    address: toText(store.address),
    countryCode: normalizeStoreCountryCode(store),
    businessType: toText(store.businessType),
    restaurant: toFields(readRawRestaurantSettings(store)),
    catalogAccentColor:
      normalizeHexColor(store.catalogAccentColor) || normalizeHexColor(store.primaryColor) || "#000000",
  }),

  write(values, store) {
    const countryCode = normalizeStoreCountryCode(values.countryCode);
    return {
      // Buyers of a published catalog come by its address: that one changes only together with the catalog.
      ...(!hasPublicCatalog(store) && { publicSlug: normalizeStoreSlug(values.name) }),
      address: values.address.trim(),
      countryCode,
      countryName: getStoreCountryLabel(countryCode),
      // One that is only half typed leaves buyers the colour that they know.
      catalogAccentColor:
        normalizeHexColor(values.catalogAccentColor) || identitySettings.read(store).catalogAccentColor,
      ...writeBusinessType(values, store),
      businessOnboardingVersion: 1,
      businessOnboardingCompleted: true,
    };
  },
};

/** A restaurant that becomes something else keeps its tables and menus, for the day it returns. */
function writeBusinessType({ businessType, restaurant }: IdentityValues, store: StoreRecord): Fields {
  const pilot = { pilotVersion: restaurantPilotVersion };
  if (isRestaurantModeEnabled({ businessType, restaurant })) {
    return { businessType: "restaurant", restaurant: { ...restaurant, enabled: true } };
  }
  const wasRestaurant = toLowerText(store.businessType).trim() === "restaurant" || restaurant.pilotEligible === true;
  return {
    businessType: toLowerText(businessType).trim() || "retail",
    ...(wasRestaurant && { restaurant: { ...restaurant, ...pilot, enabled: false } }),
  };
}
