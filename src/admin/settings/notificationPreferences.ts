/*
 * Lists the notices that can be switched on or off, with separate labels for shops and
 * restaurants, and decides which of them fit the store. A screen picks the list for its mode and
 * filters it by name with the function at the end, which looks at the modules in the form and not
 * at whether the notice itself is on.
 */
import { isColombiaStore } from "../../core/rules/storeCountry";
import type { ShippingValues } from "../../shipping/settings/shippingSettings";
import type { IdentityValues } from "../../store-settings/identitySettings";
import type { ModuleValues } from "./fields/moduleSettings";
import type { NotificationValues } from "./fields/notificationSettings";
import type { TeamValues } from "./fields/teamSettings";

/**
 * The name has to be a switch of the form, so a misspelt one doesn't compile.
 */
export interface NotificationPreference {
  name: keyof NotificationValues;
  label: string;
}

/** The notices in the order of the screen. */
export const storeNotificationPreferences: readonly NotificationPreference[] = [
  { name: "notificationFiadosEnabled", label: "Fiados por cobrar" },
  { name: "notificationOrdersEnabled", label: "Pedidos" },
  { name: "notificationInventoryEnabled", label: "Inventario critico" },
  { name: "notificationStockEnabled", label: "Stock bajo" },
  { name: "notificationCustomOrdersEnabled", label: "Pedidos por encargo" },
  { name: "notificationShippingEnabled", label: "Envios / 99Envios" },
  { name: "notificationSupportEnabled", label: "Soporte" },
  { name: "notificationChatEnabled", label: "Chat interno" },
  { name: "notificationAuthorizationsEnabled", label: "Autorizaciones" },
  { name: "notificationBackupsEnabled", label: "Backups" },
  { name: "notificationSyncEnabled", label: "Sincronizacion local" },
];

/**
 * Uses the same switches as the shop's list under other labels. Store credit and custom orders are
 * left out here, since the function below doesn't rule them out for a restaurant.
 */
export const restaurantNotificationPreferences: readonly NotificationPreference[] = [
  { name: "notificationOrdersEnabled", label: "Pedidos nuevos y cocina" },
  { name: "notificationInventoryEnabled", label: "Insumos críticos" },
  { name: "notificationStockEnabled", label: "Disponibilidad baja" },
  { name: "notificationShippingEnabled", label: "Domicilios" },
  { name: "notificationSupportEnabled", label: "Soporte" },
  { name: "notificationChatEnabled", label: "Chat del equipo" },
  { name: "notificationAuthorizationsEnabled", label: "Autorizaciones" },
  { name: "notificationBackupsEnabled", label: "Copias de seguridad" },
  { name: "notificationSyncEnabled", label: "Sincronización local" },
];

/** The days before store credit is due on which a reminder can be sent. */
export const creditReminderPreferences: readonly NotificationPreference[] = [
  { name: "notificationFiadosSameDay", label: "Mismo dia" },
  { name: "notificationFiadosTwoDaysBefore", label: "2 dias antes" },
  { name: "notificationFiadosFiveDaysBefore", label: "5 dias antes" },
];

interface PreferenceContext {
  /** The values in the form, saved or not. So the notices of a module appear as soon as it is switched on there. */
  values: Pick<
    ModuleValues & TeamValues & IdentityValues & ShippingValues,
    keyof ModuleValues | "internalChatEnabled" | "restaurant" | "countryCode" | "envios99Enabled"
  >;
  /**
   * Changes the answer only for low stock and shipping.
   */
  restaurantMode: boolean;
}

/** Returns false for notices about things that the store doesn't use. */
export function isNotificationPreferenceAvailable(
  name: keyof NotificationValues,
  { values, restaurantMode }: PreferenceContext,
): boolean {
  switch (name) {
    case "notificationFiadosEnabled":
      return values.fiadosEnabled;
    case "notificationInventoryEnabled":
      return values.inventoryEnabled;
    case "notificationStockEnabled":
      // A restaurant gets this notice even with the inventory switched off.
      return restaurantMode || values.inventoryEnabled;
    case "notificationCustomOrdersEnabled":
      // Both are needed: hiding the module in the form leaves customOrdersEnabled true until the
      // settings are written, where the two are combined.
      return values.customOrdersEnabled && !values.customOrdersModuleHidden;
    case "notificationShippingEnabled":
      // The store's own deliveries count in both modes and in any country, so they are asked about
      // first.
      if (values.restaurant.deliveryOrderingEnabled === true) return true;
      // A restaurant with envios99Enabled but without deliveries of its own gets false here.
      return !restaurantMode && values.envios99Enabled && isColombiaStore(values);
    case "notificationChatEnabled":
      return values.internalChatEnabled;
    // Covers the notices that depend on no module. The reminder days for store credit end here as
    // well, so their answer is true even while fiadosEnabled is false.
    default:
      return true;
  }
}
