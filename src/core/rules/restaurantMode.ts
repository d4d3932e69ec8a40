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
}

export const restaurantPilotVersion = "restaurant-orders-v1";

/** Only a restaurant whose settings are for the present way of taking orders. */
export function isRestaurantModeEnabled(store: RestaurantStore | null | undefined): boolean {
  const settings = (store?.restaurant ?? store?.restaurantSettings ?? store?.settings?.restaurant) as
    | RestaurantMember
    | null
    | undefined;
  const businessType = store?.businessType || store?.store?.businessType || settings?.businessType;
  const isRestaurant = toLowerText(businessType).trim() === "restaurant";
  return (
    isRestaurant &&
    settings?.enabled === true &&
    (toText(settings.pilotVersion).trim() || restaurantPilotVersion) === restaurantPilotVersion
  );
}

export function getRestaurantRoleLabel(role: unknown, store?: RestaurantStore | null): string {
  if (role === "master") return "Administrador";
  if (role === "seller") return isRestaurantModeEnabled(store) ? "Mesero" : "Vendedor";
  return "Cajero";
}
