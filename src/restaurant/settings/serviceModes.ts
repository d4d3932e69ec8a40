import { toFields } from "../../core/rules/cloudValues";
import { type RestaurantCapability, resolveRestaurantOperatingModel, setRestaurantCapability } from "./operatingModel";

const orderSwitches = { selfOrdering: "selfOrderingEnabled", delivery: "deliveryOrderingEnabled" } as const;

/** Whether guests can order in this way, which they can until somebody switches it off. */
export function takesOrders(restaurant: unknown, kind: keyof typeof orderSwitches): boolean {
  return toFields(restaurant)[orderSwitches[kind]] !== false;
}

/**
 * Whether the restaurant sells at a counter. On its first day it has no tables yet, and sells all the same until it
 * says otherwise.
 */
export function sellsAtCounter(restaurant: unknown): boolean {
  const chosen = toFields(toFields(restaurant).capabilities).counterService;
  return chosen === undefined || resolveRestaurantOperatingModel(restaurant).capabilities.counterService;
}

/** Stores the one switch: what another device switches meanwhile stays, and the others hold as before. */
export function switchCapability(restaurant: unknown, capability: RestaurantCapability, isOn: boolean): object {
  const stored = toFields(toFields(restaurant).capabilities);
  return { ...setRestaurantCapability(restaurant, capability, isOn), capabilities: { ...stored, [capability]: isOn } };
}

/** Why it can't be switched off; empty where it can. Without any way to serve, a restaurant would count as one that never chose. */
export function findSwitchLock(restaurant: unknown, capability: RestaurantCapability): string {
  const { supportedServiceModes } = setRestaurantCapability(restaurant, capability, false);
  if (!supportedServiceModes) return "";
  if (supportedServiceModes.length === 0) {
    return "Es la única modalidad. Para dejar de recibir pedidos por un rato, elige «Pausado» en Disponibilidad y tiempos.";
  }
  const { counterService } = resolveRestaurantOperatingModel(restaurant).capabilities;
  const isAtCounter = capability === "pickup" && counterService;
  return isAtCounter ? "El servicio en caja también entrega lo que se pide para recoger." : "";
}
