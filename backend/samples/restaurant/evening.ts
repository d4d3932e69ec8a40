import type { TableServiceRequestType } from "../../../src/restaurant/guest/tableRequests";
import type { KitchenLine, KitchenLineStatus } from "../../../src/restaurant/kitchen/kitchenLines";
import type { RestaurantOrderStatus } from "../../../src/restaurant/orders/orderContract";
import type { OrderDetails } from "../../restaurant/restaurantOrders";

/**
 * A dish that somebody ordered. `state` says how far the kitchen is with it, where that differs from the rest of the
 * order.
 */
interface Serving {
  dish: string;
  quantity?: number;
  addons?: string[];
  state?: KitchenLineStatus;
  guestName?: string;
  notes?: string;
  missingReason?: string;
}

export interface EveningOrder extends Omit<OrderDetails, "restaurantSource"> {
  id: string;
  minutesAgo: number;
  restaurantStatus: RestaurantOrderStatus;
  restaurantSource: "table" | "delivery" | "pickup";
  /** The code of the table that the order is for. */
  at?: string;
  /** The minutes from now until the order is wanted, if it is for later. */
  inMinutes?: number;
  isPaid?: true;
  restaurantPromisedPrepMinutes?: number;
  servings: Serving[];
}

const laura = {
  customerName: "Laura Méndez",
  customerSnapshot: { name: "Laura Méndez", phone: "3094410286", address: "Calle 53 # 17-40, apto 302" },
};
const ivan = {
  customerName: "Iván Sarmiento",
  customerSnapshot: { name: "Iván Sarmiento", phone: "3092277015", address: "Carrera 19 # 48-11" },
};
const nidia = {
  customerName: "Nidia Beltrán",
  customerSnapshot: { name: "Nidia Beltrán", phone: "3098130954", address: "Transversal 22 # 51-07, casa 4" },
};
const bringTo = ({ customerSnapshot }: typeof laura, details = {}) => ({
  address: customerSnapshot.address,
  addressReference: "",
  distanceKm: 1.4,
  estimatedMinutes: { min: 25, max: 35 },
  scheduledFor: "",
  ...details,
});

/** The orders of an evening in full swing: one in each state, and those that are over. */
export const evening: EveningOrder[] = [
  {
    id: "fogon-1",
    minutesAgo: 2,
    restaurantStatus: "received",
    restaurantSource: "table",
    at: "3",
    orderNote: "Traer todo al tiempo, por favor.",
    servings: [
      { dish: "Bandeja paisa", addons: ["Sin chicharrón"] },
      { dish: "Ajiaco santafereño", addons: ["Aguacate"] },
      { dish: "Limonada de coco", quantity: 2 },
    ],
  },
  {
    id: "fogon-2",
    minutesAgo: 14,
    restaurantStatus: "preparing",
    restaurantSource: "table",
    at: "5",
    servings: [
      { dish: "Empanadas x 3", state: "ready" },
      { dish: "Churrasco 350 g", addons: ["Tres cuartos"], guestName: "Silla 1" },
      { dish: "Trucha al ajillo", guestName: "Silla 2", notes: "Salsa aparte" },
      { dish: "Cerveza de la casa 330 ml", quantity: 2, state: "ready" },
      { dish: "Flan de café", quantity: 2, state: "held" },
    ],
  },
  {
    id: "fogon-3",
    minutesAgo: 27,
    restaurantStatus: "preparing",
    restaurantSource: "table",
    at: "8",
    servings: [
      { dish: "Sancocho de gallina", quantity: 3 },
      { dish: "Brevas con arequipe", state: "missing", missingReason: "Se acabaron las brevas" },
      { dish: "Jugo de mora", quantity: 3, addons: ["En agua"], state: "ready" },
    ],
  },
  {
    id: "fogon-4",
    minutesAgo: 21,
    restaurantStatus: "ready",
    restaurantSource: "table",
    at: "1",
    servings: [{ dish: "Patacones con hogao" }, { dish: "Aguapanela con queso", quantity: 2 }],
  },
  {
    id: "fogon-5",
    minutesAgo: 48,
    restaurantStatus: "served",
    restaurantSource: "table",
    at: "2",
    servings: [
      { dish: "Churrasco 350 g", quantity: 2 },
      { dish: "Cerveza de la casa 330 ml", quantity: 4 },
    ],
  },
  {
    id: "fogon-6",
    minutesAgo: 63,
    restaurantStatus: "awaiting_payment",
    restaurantSource: "table",
    at: "7",
    servings: [
      { dish: "Ajiaco santafereño", quantity: 2 },
      { dish: "Jugo de mora", quantity: 2, addons: ["En leche"] },
    ],
  },
  {
    id: "fogon-7",
    minutesAgo: 4,
    restaurantStatus: "received",
    restaurantSource: "delivery",
    ...laura,
    paymentStatus: "pending_delivery",
    orderNote: "El timbre no suena: llamar al llegar.",
    restaurantDelivery: bringTo(laura, { addressReference: "Portería, frente al parque" }),
    restaurantPromisedPrepMinutes: 35,
    servings: [{ dish: "Bandeja paisa", quantity: 2 }, { dish: "Limonada de coco" }],
  },
  {
    id: "fogon-8",
    minutesAgo: 33,
    restaurantStatus: "ready",
    restaurantSource: "delivery",
    ...ivan,
    restaurantDelivery: bringTo(ivan),
    restaurantPromisedPrepMinutes: 35,
    isPaid: true,
    servings: [{ dish: "Trucha al ajillo" }, { dish: "Patacones con hogao" }],
  },
  {
    id: "fogon-9",
    minutesAgo: 52,
    restaurantStatus: "dispatched",
    restaurantSource: "delivery",
    ...nidia,
    paymentStatus: "pending_delivery",
    restaurantPromisedPrepMinutes: 40,
    restaurantDelivery: bringTo(nidia, { status: "dispatched", assignee: { name: "Wilmar", phone: "3090015522" } }),
    servings: [{ dish: "Sancocho de gallina", quantity: 2 }],
  },
  {
    id: "fogon-16",
    minutesAgo: 70,
    restaurantStatus: "delivered",
    restaurantSource: "delivery",
    ...laura,
    paymentStatus: "pending_delivery",
    restaurantPromisedPrepMinutes: 35,
    restaurantDelivery: bringTo(laura, { status: "delivered", assignee: { name: "Wilmar", phone: "3090015522" } }),
    servings: [{ dish: "Empanadas x 3", quantity: 2 }],
  },
  {
    id: "fogon-10",
    minutesAgo: 9,
    restaurantStatus: "preparing",
    restaurantSource: "pickup",
    customerName: "Óscar Pineda",
    restaurantPromisedPrepMinutes: 20,
    isPaid: true,
    servings: [{ dish: "Empanadas x 3", quantity: 4 }],
  },
  {
    id: "fogon-11",
    minutesAgo: 40,
    restaurantStatus: "received",
    restaurantSource: "pickup",
    inMinutes: 120,
    customerName: "Gloria Nieto",
    orderNote: "Para una reunión: cubiertos para seis.",
    servings: [
      { dish: "Ajiaco santafereño", quantity: 6 },
      { dish: "Limonada de coco", quantity: 6 },
    ],
  },
  {
    id: "fogon-12",
    minutesAgo: 75,
    restaurantStatus: "canceled",
    restaurantSource: "table",
    at: "4",
    cancelReason: "Se cambiaron de mesa",
    servings: [{ dish: "Patacones con hogao" }],
  },
  {
    id: "fogon-13",
    minutesAgo: 130,
    restaurantStatus: "closed",
    restaurantSource: "table",
    at: "3",
    isPaid: true,
    servings: [
      { dish: "Bandeja paisa", quantity: 2 },
      { dish: "Cerveza de la casa 330 ml", quantity: 2 },
    ],
  },
  {
    id: "fogon-14",
    minutesAgo: 155,
    restaurantStatus: "closed",
    restaurantSource: "delivery",
    isPaid: true,
    ...ivan,
    restaurantDelivery: bringTo(ivan, { status: "delivered", assignee: { name: "Wilmar", phone: "3090015522" } }),
    servings: [{ dish: "Churrasco 350 g" }, { dish: "Flan de café" }],
  },
  {
    id: "fogon-15",
    minutesAgo: 190,
    restaurantStatus: "closed",
    restaurantSource: "pickup",
    isPaid: true,
    customerName: "Andrés Quiroga",
    servings: [
      { dish: "Empanadas x 3", quantity: 3 },
      { dish: "Aguapanela con queso", quantity: 3 },
    ],
  },
];

const MINUTE_MS = 60_000;
const isDone = (status: RestaurantOrderStatus) => !["received", "preparing", "canceled"].includes(status);

/** Returns the line with what the kitchen has done to it by now. */
export function cookLine(
  line: KitchenLine,
  { restaurantStatus, minutesAgo, inMinutes }: EveningOrder,
  { state, missingReason = "" }: Partial<Serving>,
  now: number,
): KitchenLine {
  const usual = isDone(restaurantStatus) ? "ready" : restaurantStatus === "preparing" ? "preparing" : "queued";
  const status = state ?? usual;
  const sentAt = now - minutesAgo * MINUTE_MS;
  const at = (minutes: number) => new Date(Math.min(now, sentAt + minutes * MINUTE_MS)).toISOString();
  const isStarted = status === "preparing" || status === "ready";
  const kitchen = {
    ...line.kitchen,
    status,
    missingReason,
    queuedAt: inMinutes ? line.kitchen.queuedAt : at(0),
    heldAt: status === "held" ? at(0) : "",
    startedAt: isStarted ? at(2) : "",
    readyAt: status === "ready" ? at(2 + line.kitchen.prepMinutes) : "",
    allergyAcknowledgedAt: isStarted && line.allergens.length > 0 ? at(1) : "",
  };
  return { ...line, kitchen };
}

export interface EveningCall {
  at: string;
  requestType: TableServiceRequestType;
  minutesAgo: number;
}

/** What guests have asked for with their phones. */
export const calls: EveningCall[] = [
  { at: "7", requestType: "check", minutesAgo: 3 },
  { at: "2", requestType: "waiter", minutesAgo: 1 },
];
