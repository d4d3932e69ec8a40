import { type Fields, toFields } from "../../core/rules/cloudValues";
import { asArray } from "../../core/rules/text";
import {
  type RestaurantCapability,
  type RestaurantServiceMode,
  resolveRestaurantOperatingModel,
  setRestaurantCapability,
} from "./operatingModel";
import { readServiceModes } from "./readServiceModes";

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

interface Service {
  /** The stored settings. */
  restaurant: Fields;
  /** Whether guests can fetch what they order. That is the menu's own switch, whatever the stored settings say of it. */
  offersPickup: boolean;
}

/** How guests get what they order. */
export function listServedModes({ restaurant, offersPickup }: Service): RestaurantServiceMode[] {
  const others = readServiceModes(restaurant.supportedServiceModes).filter((mode) => mode !== "pickup");
  return offersPickup ? [...others, "pickup"] : others;
}

function layPickupOver({ restaurant, offersPickup }: Service): Fields {
  const { capabilities, supportedServiceModes } = restaurant;
  return {
    ...restaurant,
    capabilities: { ...toFields(capabilities), pickup: offersPickup },
    supportedServiceModes: asArray(supportedServiceModes).filter((mode) => mode !== "pickup"),
  };
}

/** Stores the one switch: what another device switches meanwhile stays, and the others hold as before. */
export function switchCapability(service: Service, capability: RestaurantCapability, isOn: boolean): object {
  const stored = toFields(service.restaurant.capabilities);
  const patch = setRestaurantCapability(layPickupOver(service), capability, isOn);
  return { ...patch, capabilities: { ...stored, [capability]: isOn } };
}

/** Why it can't be switched off; empty where it can. Without any way to serve, a restaurant would count as one that never chose. */
export function findSwitchLock(service: Service, capability: RestaurantCapability): string {
  const { supportedServiceModes } = setRestaurantCapability(layPickupOver(service), capability, false);
  return supportedServiceModes?.length === 0
    ? "Es la única modalidad. Para dejar de recibir pedidos por un rato, elige «Pausado» en Disponibilidad y tiempos."
    : "";
}
