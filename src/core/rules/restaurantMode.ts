import { toLowerText, toText } from "./text";

/** A store's record or settings, as far as they say that it is a restaurant. */
export interface RestaurantStore {
  businessType?: unknown;
  restaurant?: unknown;
  restaurantSettings?: unknown;
  settings?: { restaurant?: unknown } | null;
  store?: { businessType?: unknown } | null;
}

interface RestaurantMember {
  enabled?: unknown;
  businessType?: unknown;
  pilotVersion?: unknown;
  manualRefreshOnly?: unknown;
}

export const restaurantPilotVersion = "restaurant-orders-v1";

/** The settings as any version has stored them. */
export function readRawRestaurantSettings(
  store: RestaurantStore | null | undefined,
): RestaurantMember | null | undefined {
  return (store?.restaurant ?? store?.restaurantSettings ?? store?.settings?.restaurant) as RestaurantMember | null;
}

/** True only if the settings are for the present way of taking orders. */
export function isRestaurantModeEnabled(store: RestaurantStore | null | undefined): boolean {
  const settings = readRawRestaurantSettings(store);
  const businessType = store?.businessType || store?.store?.businessType || settings?.businessType;
  const isRestaurant = toLowerText(businessType).trim() === "restaurant";
  return (
    isRestaurant &&
    settings?.enabled === true &&
    (toText(settings.pilotVersion).trim() || restaurantPilotVersion) === restaurantPilotVersion
  );
}

/** True if orders are fetched when somebody asks for them, and aren't followed. */
export function refreshesOrdersByHand(store: RestaurantStore | null | undefined): boolean {
  return isRestaurantModeEnabled(store) && readRawRestaurantSettings(store)?.manualRefreshOnly !== false;
}

export function getRestaurantRoleLabel(role: unknown, store?: RestaurantStore | null): string {
  if (role === "master") return "Administrador";
  if (role === "seller") return isRestaurantModeEnabled(store) ? "Mesero" : "Vendedor";
  return "Cajero";
}
