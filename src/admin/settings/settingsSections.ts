import type { ComponentType } from "react";
import { removeAccents } from "../../core/rules/text";
import type { SettingsSectionProps } from "../../store-settings/settingsSection";
import { lazyWindow } from "../../ui/modal/lazyWindow";
import type { StoreSettingsForm } from "./storeSettingsForm";

export interface SettingsSection {
  /** The id with which other screens open the section. */
  id: string;
  label: string;
  /** The label for restaurants, when it differs. */
  restaurantLabel?: string;
  /** True for sections that restaurants don't need. Opening one there leads to the section for restaurants. */
  isForShopsOnly?: boolean;
  isForRestaurantsOnly?: boolean;
  isForColombiaOnly?: boolean;
  /**
   * True for the section of payments, whose changes aren't part of the form. While there are unsaved ones it stays
   * mounted, because saving needs it.
   */
  savesPayments?: boolean;
  /** True for sections that keep their state while another one is open. */
  isKept?: boolean;
  /** The section's content, loaded when it opens. If loading fails, the settings can still be closed. */
  Content: ComponentType<SettingsSectionProps<StoreSettingsForm> & { onClose: () => void }>;
}

/**
 * The sections in the order of their tabs. To add one, list it here and add its fields to the table in
 * `storeSettingsForm`.
 */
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

/** Compares without accents, because some screens leave them out. */
export function isSameSection(id: string, other: string): boolean {
  return removeAccents(id) === removeAccents(other);
}
