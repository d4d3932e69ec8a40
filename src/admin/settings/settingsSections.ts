import { lazy } from "react";
import { removeAccents } from "../../core/rules/text";
import type { SettingsSection } from "./settingsSection";

/** In the order of their tabs. A new section adds itself here, and its fields to the table in `storeSettingsForm`. */
export const settingsSections: readonly SettingsSection[] = [
  {
    id: "personalizar",
    label: "Personalizar",
    Content: lazy(() => import("../appearance/StoreAppearanceSection")),
  },
  {
    id: "carrito",
    label: "Carrito",
    restaurantLabel: "Caja y cobros",
    Content: lazy(() => import("../../pos/settings/CartSettingsSection")),
  },
  {
    id: "módulos",
    label: "Modulos",
    restaurantLabel: "Equipo",
    Content: lazy(() => import("./ModulesSettingsSection")),
  },
  {
    id: "notificaciones",
    label: "Notificaciones",
    Content: lazy(() => import("./NotificationPreferencesSection")),
  },
  {
    id: "encargos",
    label: "Encargos",
    isForShopsOnly: true,
    Content: lazy(() => import("./CustomOrderStatusEditor")),
  },
];

/** Some ask without the accent. */
export function isSameSection(id: string, other: string): boolean {
  return removeAccents(id) === removeAccents(other);
}
