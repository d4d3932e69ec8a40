/*
 * Checks which notices a shop or a restaurant is offered for what it uses. Each case goes through
 * the real reading of the settings, so the defaults of the modules are tested along with the rule
 * that filters the notices.
 */
import { expect, test } from "vitest";
import type { StoreRecord } from "../../core/rules/accountRecords";
import {
  isNotificationPreferenceAvailable,
  restaurantNotificationPreferences,
  storeNotificationPreferences,
} from "./notificationPreferences";
import { readStoreSettings } from "./storeSettingsForm";

/**
 * Offered whatever the modules are; the restaurant's list below has the same five under its own
 * labels.
 */
const ALWAYS = ["Pedidos", "Soporte", "Autorizaciones", "Backups", "Sincronizacion local"];
const RESTAURANT = [
  "Pedidos nuevos y cocina",
  "Soporte",
  "Autorizaciones",
  "Copias de seguridad",
  "Sincronización local",
];
/**
 * Both depend on the inventory in a shop. In a restaurant "Disponibilidad baja" stays without it,
 * as the cases show.
 */
const STOCK = ["Inventario critico", "Stock bajo"];

test.each<{ what: string; store: Partial<StoreRecord>; restaurantMode?: boolean; offered: string[] }>([
  { what: "a shop", store: {}, offered: [...ALWAYS, ...STOCK, "Pedidos por encargo"] },
  {
    what: "a shop that uses the other half",
    store: {
      fiadosEnabled: true,
      inventoryEnabled: false,
      customOrdersModuleHidden: true,
      envios99Enabled: true,
      internalChatEnabled: true,
    },
    offered: [...ALWAYS, "Fiados por cobrar", "Envios / 99Envios", "Chat interno"],
  },
  {
    what: "a shop whose own courier delivers",
    store: { restaurant: { deliveryOrderingEnabled: true } },
    offered: [...ALWAYS, ...STOCK, "Pedidos por encargo", "Envios / 99Envios"],
  },
  {
    what: "a restaurant without inventory, whatever it knows of store credit",
    store: { inventoryEnabled: false, fiadosEnabled: true, envios99Enabled: true },
    restaurantMode: true,
    offered: [...RESTAURANT, "Disponibilidad baja"],
  },
  {
    what: "a restaurant that delivers",
    store: { restaurant: { deliveryOrderingEnabled: true } },
    restaurantMode: true,
    offered: [...RESTAURANT, "Disponibilidad baja", "Insumos críticos", "Domicilios"],
  },
])("$what chooses among the notices of what it uses", ({ store, restaurantMode = false, offered }) => {
  // Fills in what a case leaves out. The empty shop therefore has inventory and custom orders on,
  // and store credit, chat and shipping off.
  const values = readStoreSettings(
    { id: "s1", ...store },
    { primaryColor: "#000000", darkModeEnabled: false, textScale: 1 },
  );
  const preferences = restaurantMode ? restaurantNotificationPreferences : storeNotificationPreferences;
  const found = preferences.filter(({ name }) => isNotificationPreferenceAvailable(name, { values, restaurantMode }));
  // Sorting both sides leaves the order on the screen out of the comparison.
  expect(found.map(({ label }) => label).sort()).toEqual(offered.sort());
});
