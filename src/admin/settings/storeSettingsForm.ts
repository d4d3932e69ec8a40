import { type CatalogSettings, catalogSettingsGroups } from "../../catalog/settings/catalogSettings";
import type { StoreRecord } from "../../core/rules/accountRecords";
import type { Fields } from "../../core/rules/cloudValues";
import { toLowerText } from "../../core/rules/text";
import { type ReceiptValues, receiptSettings } from "../../orders/receiptSettings/receiptSettings";
import { type CartValues, cartSettings } from "../../pos/settings/cartSettings";
import { savedRestaurantSettings } from "../../restaurant/settings/savedSettings";
import { type ShippingValues, shippingSettings } from "../../shipping/settings/shippingSettings";
import { type IdentityValues, identitySettings } from "../../store-settings/identitySettings";
import { type MoneyValues, moneySettings } from "../../store-settings/moneySettings";
import type { SettingsGroup } from "../../store-settings/settingsGroup";
import { type AppearanceValues, appearanceSettings } from "../appearance/appearanceSettings";
import { type CustomOrderValues, customOrderSettings } from "./fields/customOrderSettings";
import { type ModuleValues, moduleSettings } from "./fields/moduleSettings";
import { type NotificationValues, notificationSettings } from "./fields/notificationSettings";
import { type TeamValues, teamSettings } from "./fields/teamSettings";

/** How this device shows the store. These settings aren't in the store's record. */
export interface DevicePreferences {
  primaryColor: string;
  darkModeEnabled: boolean;
  textScale: number;
}

/**
 * All settings of a store, as the administration edits them. To add a group, list its values here and the group in the
 * table below.
 */
export interface StoreSettingsForm
  extends DevicePreferences,
    IdentityValues,
    AppearanceValues,
    MoneyValues,
    TeamValues,
    ModuleValues,
    NotificationValues,
    CustomOrderValues,
    CartValues,
    ShippingValues,
    ReceiptValues,
    CatalogSettings {}

const groups: readonly SettingsGroup<Partial<StoreSettingsForm>>[] = [
  identitySettings,
  savedRestaurantSettings,
  appearanceSettings,
  moneySettings,
  teamSettings,
  moduleSettings,
  notificationSettings,
  customOrderSettings,
  cartSettings,
  shippingSettings,
  receiptSettings,
  ...catalogSettingsGroups,
];

export function readStoreSettings(store: StoreRecord, device: DevicePreferences): StoreSettingsForm {
  return Object.assign({}, device, ...groups.map((group) => group.read(store))) as StoreSettingsForm;
}

/** Returns the changed fields of the store's record. Fields that belong to no group stay unchanged. */
export function writeStoreSettings(form: StoreSettingsForm, store: StoreRecord): Fields {
  let written: Fields = {};
  for (const group of groups) {
    const names = Object.keys(group.read(store)) as (keyof StoreSettingsForm)[];
    const values = Object.fromEntries(names.map((name) => [name, form[name]]));
    written = { ...written, ...group.write(values, { ...store, ...written }) };
  }
  return written;
}

export function getDevicePreferences({
  primaryColor,
  darkModeEnabled,
  textScale,
}: StoreSettingsForm): DevicePreferences {
  return { primaryColor, darkModeEnabled, textScale };
}

/** Returns true when the form describes a restaurant, saved or not. So the texts on the screen change at once. */
export function isRestaurantForm({ businessType, restaurant }: IdentityValues): boolean {
  return toLowerText(businessType).trim() === "restaurant" || restaurant.enabled === true;
}
