import type { ComponentType } from "react";
import { removeAccents } from "../../core/rules/text";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { StoreSettingsForm } from "./storeSettingsForm";

export interface SettingsSection {
  /** Other screens ask for a section by it. */
  id: string;
  label: string;
  /** Where restaurants call it something else. */
  restaurantLabel?: string;
  /** Restaurants have no use for it. Who asks for it there gets their own. */
  isForShopsOnly?: boolean;
  isForRestaurantsOnly?: boolean;
  isForColombiaOnly?: boolean;
  /** Its changes aren't the form's. While there are some it stays, whatever section shows, since the general save needs it. */
  savesPayments?: boolean;
  /** Whoever looks something up in another section finds this one as they left it. */
  isKept?: boolean;
  /** Loaded when the section opens. Where that fails, the person can leave the settings. */
  Content: ComponentType<SettingsSectionProps<StoreSettingsForm> & { onClose: () => void }>;
}

/** In the order of their tabs. A new section adds itself here, and its fields to the table in `storeSettingsForm`. */
export const settingsSections: readonly SettingsSection[] = [
  {
    id: "personalizar",
    label: "Personalizar",
    Content: lazyWindow(() => import("../appearance/StoreAppearanceSection")),
  },
  {
    id: "restaurante",
    label: "Restaurante",
    isForRestaurantsOnly: true,
    Content: lazyWindow(() => import("./RestaurantSettingsSection")),
  },
  {
    id: "carrito",
    label: "Carrito",
    restaurantLabel: "Caja y cobros",
    Content: lazyWindow(() => import("./CartSettingsSection")),
  },
  {
    id: "envios",
    label: "Envíos",
    isForShopsOnly: true,
    Content: lazyWindow(() => import("../../shipping/center/ShippingCenter")),
  },
  {
    id: "módulos",
    label: "Modulos",
    restaurantLabel: "Equipo",
    Content: lazyWindow(() => import("./ModulesSettingsSection")),
  },
  {
    id: "catalogo",
    label: "Catálogo",
    restaurantLabel: "Menú digital",
    isKept: true,
    Content: lazyWindow(() => import("../../catalog/settings/CatalogSettingsSection")),
  },
  {
    id: "notificaciones",
    label: "Notificaciones",
    Content: lazyWindow(() => import("./NotificationPreferencesSection")),
  },
  {
    id: "encargos",
    label: "Encargos",
    isForShopsOnly: true,
    Content: lazyWindow(() => import("./CustomOrderStatusEditor")),
  },
  {
    id: "pagos",
    label: "Metodos de pago",
    restaurantLabel: "Pagos del menú",
    isForColombiaOnly: true,
    savesPayments: true,
    Content: lazyWindow(() => import("../../catalog/payments/CatalogPaymentsSection")),
  },
];

/** Some ask without the accent. */
export function isSameSection(id: string, other: string): boolean {
  return removeAccents(id) === removeAccents(other);
}
