import { type Fields, toFields } from "../../core/rules/cloudValues";
import { type RestaurantStore, restaurantPilotVersion } from "../../core/rules/restaurantMode";
import { sanitizePlainText } from "../../core/rules/text";
import { normalizeRestaurantDeliveryPricing } from "../settings/deliveryPricing";
import { normalizeRestaurantDemandControl, type RestaurantDemandControl } from "../settings/demandControl";
import { type GuestFlowSettings, normalizeGuestFlowSettings } from "../settings/guestFlowSettings";
import { normalizeRestaurantLocation } from "../settings/location";
import { normalizeRestaurantMenuSettings, type RestaurantMenuSettings } from "../settings/menuSettings";
import { type OrderingHours, readOrderingHours } from "../settings/orderingHours";
import { readRestaurantTableContext } from "./tableAddress";

export const restaurantCapabilityVersion = "restaurant-capabilities-v1";

/** What the cloud says that it does for a restaurant right now. */
export interface RestaurantRuntimeCapabilities {
  verified: boolean;
  transactionalOrdering: boolean;
  authoritativeDeliveryQuotes: boolean;
  /** True if the kitchen can work line by line. */
  advancedOperations: boolean;
  onlineOrdering: RestaurantDemandControl;
  orderingHours: OrderingHours;
  /** The present delivery settings, which may have changed since the menu was published. Missing in an older answer. */
  delivery?: Pick<RestaurantMenuSettings, "deliveryOrderingEnabled" | "location" | "deliveryPricing">;
  /** Whether it takes reservations: the same. */
  guestFlow?: GuestFlowSettings;
}

/** What the cloud offers. Without an answer in a form that this page knows, nothing is promised. */
export function normalizeRestaurantRuntimeCapabilities(answer: unknown): RestaurantRuntimeCapabilities {
  const given = toFields(answer);
  const verified =
    given.verified === true &&
    sanitizePlainText(given.capabilityVersion, 60) === restaurantCapabilityVersion &&
    sanitizePlainText(given.pilotVersion, 60) === restaurantPilotVersion;
  return {
    verified,
    transactionalOrdering: verified && given.transactionalOrdering === true,
    authoritativeDeliveryQuotes: verified && given.authoritativeDeliveryQuotes === true,
    advancedOperations: verified && given.advancedOperations === true,
    onlineOrdering: normalizeRestaurantDemandControl(verified ? given.onlineOrdering : undefined),
    orderingHours: readOrderingHours(verified ? given.orderingHours : undefined),
    ...(verified && given.delivery !== undefined && { delivery: readDelivery(toFields(given.delivery)) }),
    ...(verified && given.guestFlow !== undefined && { guestFlow: normalizeGuestFlowSettings(given.guestFlow) }),
  };
}

const readDelivery = ({ deliveryOrderingEnabled, location, deliveryPricing }: Fields) => ({
  deliveryOrderingEnabled: deliveryOrderingEnabled === true,
  location: normalizeRestaurantLocation(location),
  deliveryPricing: normalizeRestaurantDeliveryPricing(deliveryPricing),
});

/** What a restaurant's menu can do for whoever has opened it. */
export interface RestaurantMenuContext {
  enabled: boolean;
  /** The published settings with what the cloud says now: how busy the kitchen is, and what can be ordered at all. */
  settings: RestaurantMenuSettings;
  /** Opened by a table's code. Any other menu is for what is brought or fetched. */
  isTableMenu: boolean;
  isDeliveryMenu: boolean;
  tableCode: string;
  tableAccessKey: string;
  tableLabel: string;
  /** A table's address that somebody typed, or cut short. */
  invalidTableAccess: boolean;
  /** The restaurant wants orders from this menu, whether or not it can take them at the moment. */
  orderingRequested: boolean;
  tableOrderingEnabled: boolean;
  deliveryOrderingEnabled: boolean;
  /** This menu takes orders, though perhaps for later only. */
  orderingEnabled: boolean;
  orderingHours: OrderingHours;
}

interface MenuVisit {
  address?: string;
  /** The key of the table's visit, which replaces the one in the address. Empty if that one opens nothing. */
  tableAccessKey?: string;
  /** The cloud's answer; null without one. */
  capabilities: unknown;
}

export function resolveRestaurantMenuContext(
  catalog: RestaurantStore | null | undefined,
  visit: MenuVisit,
): RestaurantMenuContext {
  const cloud = normalizeRestaurantRuntimeCapabilities(visit.capabilities);
  const settings = applyRuntimeCapabilities(normalizeRestaurantMenuSettings(catalog), cloud);
  const { enabled, selfOrderingEnabled } = settings;
  const { serviceMode, tableCode, ...table } = readRestaurantTableContext(visit.address);
  const accessKey = visit.tableAccessKey ?? table.accessKey;
  const isTable = serviceMode === "table" && tableCode !== "";
  const isServing = settings.transactionalOrderingReady && settings.onlineOrdering.status !== "paused";
  const tableOrderingEnabled = isServing && selfOrderingEnabled && isTable && accessKey !== "";
  const deliveryOrderingEnabled = isServing && settings.deliveryOrderingEnabled;
  return {
    enabled,
    settings,
    isTableMenu: enabled && isTable,
    isDeliveryMenu: enabled && !isTable,
    tableCode,
    tableAccessKey: accessKey,
    tableLabel: tableCode && `Mesa ${tableCode}`,
    invalidTableAccess: enabled && isTable && accessKey === "",
    orderingRequested: isTable ? selfOrderingEnabled : settings.deliveryOrderingEnabled,
    tableOrderingEnabled,
    deliveryOrderingEnabled,
    orderingEnabled: isTable ? tableOrderingEnabled : deliveryOrderingEnabled,
    orderingHours: cloud.orderingHours,
  };
}

/** Takes over what the cloud says that it does. The store's own record of it doesn't count here. */
function applyRuntimeCapabilities(
  settings: RestaurantMenuSettings,
  cloud: RestaurantRuntimeCapabilities,
): RestaurantMenuSettings {
  return {
    ...settings,
    ...(settings.enabled && cloud.delivery),
    guestFlow: cloud.guestFlow ?? settings.guestFlow,
    onlineOrdering: cloud.verified ? cloud.onlineOrdering : settings.onlineOrdering,
    transactionalOrderingReady: settings.enabled && cloud.transactionalOrdering,
    authoritativeDeliveryQuotesReady: settings.enabled && cloud.authoritativeDeliveryQuotes,
  };
}
