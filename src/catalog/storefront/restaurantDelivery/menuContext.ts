import { toFields } from "../../../core/rules/cloudValues";
import { restaurantPilotVersion } from "../../../core/rules/restaurantMode";
import { sanitizePlainText } from "../../../core/rules/text";
import { resolveAddress } from "../../../core/settings/catalogRoute";
import {
  normalizeRestaurantDemandControl,
  type RestaurantDemandControl,
} from "../../../restaurant/settings/demandControl";
import { normalizeRestaurantSettings } from "../../../restaurant/settings/restaurantSettings";

export const restaurantCapabilityVersion = "restaurant-capabilities-v1";

/** What the cloud says that it does for a restaurant's guests right now. */
interface RestaurantRuntimeCapabilities {
  verified: boolean;
  transactionalOrdering: boolean;
  authoritativeDeliveryQuotes: boolean;
  onlineOrdering: RestaurantDemandControl;
}

/** Without the cloud's word, in the form that this page knows, nobody can order. */
function normalizeRestaurantRuntimeCapabilities(answer: unknown): RestaurantRuntimeCapabilities {
  const given = toFields(answer);
  const verified =
    given.verified === true &&
    given.capabilityVersion === restaurantCapabilityVersion &&
    given.pilotVersion === restaurantPilotVersion;
  return {
    verified,
    transactionalOrdering: verified && given.transactionalOrdering === true,
    authoritativeDeliveryQuotes: verified && given.authoritativeDeliveryQuotes === true,
    onlineOrdering: normalizeRestaurantDemandControl(verified ? given.onlineOrdering : undefined),
  };
}

type MenuSettings = Pick<ReturnType<typeof normalizeRestaurantSettings>, "location" | "deliveryPricing">;

/** What a restaurant's menu can do for whoever has opened it. */
export interface RestaurantMenuContext extends MenuSettings {
  /** Opened by a table's code. Such a menu shows the dishes. */
  isTableMenu: boolean;
  /** The restaurant brings what its guests order, whether or not it can at the moment. */
  delivers: boolean;
  takesOrders: boolean;
  hasBindingQuotes: boolean;
  onlineOrdering: RestaurantDemandControl;
}

interface MenuVisit {
  address: string;
  /** The cloud's answer; null without one. */
  capabilities: unknown;
}

export function resolveRestaurantMenuContext(catalog: object, visit: MenuVisit): RestaurantMenuContext {
  const settings = normalizeRestaurantSettings(catalog);
  const cloud = normalizeRestaurantRuntimeCapabilities(visit.capabilities);
  const isTableMenu = isTableAddress(visit.address);
  const onlineOrdering = cloud.verified ? cloud.onlineOrdering : settings.onlineOrdering;
  const delivers = settings.deliveryOrderingEnabled && !isTableMenu;
  return {
    location: settings.location,
    deliveryPricing: settings.deliveryPricing,
    isTableMenu,
    delivers,
    onlineOrdering,
    takesOrders: delivers && cloud.transactionalOrdering && onlineOrdering.status !== "paused",
    hasBindingQuotes: settings.enabled && cloud.authoritativeDeliveryQuotes,
  };
}

/** A table's code opens the table's menu, unless the address asks for the other one. */
function isTableAddress(address: string): boolean {
  const query = resolveAddress(address)?.searchParams;
  const service = sanitizePlainText(query?.get("servicio"), 30).toLowerCase();
  return service !== "domicilio" && sanitizePlainText(query?.get("mesa"), 80) !== "";
}
