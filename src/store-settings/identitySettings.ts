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

/** The kind of store, its name and place, and the colour that buyers see. */
export interface IdentityValues {
  /** The store's name. It is changed in the list of stores and not here. */
  name: string;
  address: string;
  countryCode: string;
  businessType: string;
  /** All settings of a restaurant. They are changed one by one. */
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
      // The public address of a published catalog changes only together with the catalog.
      ...(!hasPublicCatalog(store) && { publicSlug: normalizeStoreSlug(values.name) }),
      address: values.address.trim(),
      countryCode,
      countryName: getStoreCountryLabel(countryCode),
      // While a colour isn't typed completely, buyers still see the old one.
      catalogAccentColor:
        normalizeHexColor(values.catalogAccentColor) || identitySettings.read(store).catalogAccentColor,
      ...writeBusinessType(values, store),
      businessOnboardingVersion: 1,
      businessOnboardingCompleted: true,
    };
  },
};

/**
 * Writes the kind of business. A restaurant that becomes something else keeps its tables and menus, in case it changes
 * back.
 */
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
