import { isRecord, toFields } from "../../core/rules/cloudValues";
import { asArray, firstText, toLowerText, toText } from "../../core/rules/text";

/**
 * How a restaurant's order goes on. Each order stands in one of these states, and moves only as `forwardTransitions` say:
 *
 *   received ──> preparing ──> ready ──┬──> served ─────────────────────┬──> awaiting_payment ──> closed
 *      └──────────────┴──> canceled    └──> dispatched ──> delivered ───┘
 *
 * What is paid already closes at once. What nobody takes is canceled: a delivery once it is dispatched, and what guests don't
 * come for once it is ready.
 */
export const RESTAURANT_ORDER_STATUSES = {
  RECEIVED: "received",
  PREPARING: "preparing",
  READY: "ready",
  SERVED: "served",
  DISPATCHED: "dispatched",
  DELIVERED: "delivered",
  AWAITING_PAYMENT: "awaiting_payment",
  CLOSED: "closed",
  CANCELED: "canceled",
} as const;

export type RestaurantOrderStatus = (typeof RESTAURANT_ORDER_STATUSES)[keyof typeof RESTAURANT_ORDER_STATUSES];

export const restaurantOrderStatusLabels: Readonly<Record<RestaurantOrderStatus, string>> = {
  received: "Recibido",
  preparing: "En preparación",
  ready: "Terminado",
  served: "Servido",
  dispatched: "Despachado",
  delivered: "Entregado",
  awaiting_payment: "Esperando pago",
  closed: "Cerrado",
  canceled: "Cancelado",
};

export const RESTAURANT_ORDER_SOURCES = {
  TABLE: "table",
  PICKUP: "pickup",
  DELIVERY: "delivery",
  UNKNOWN: "unknown",
} as const;

export type RestaurantOrderSource = (typeof RESTAURANT_ORDER_SOURCES)[keyof typeof RESTAURANT_ORDER_SOURCES];

/** One check for the table, or one of their own for a guest. */
export const RESTAURANT_CHECK_BILLING_MODES = { SHARED: "shared", SEPARATE: "separate" } as const;

export type RestaurantOrderPermission =
  | "restaurant_orders_prepare"
  | "restaurant_orders_serve"
  | "restaurant_orders_dispatch"
  /** No permission has this name: whoever manages the accounts also takes payments. */
  | "restaurant_orders_collect"
  | "restaurant_orders_cancel"
  | "restaurant_orders_reopen";

interface ForwardTransition {
  from: RestaurantOrderStatus;
  to: RestaurantOrderStatus;
  sources: readonly RestaurantOrderSource[];
  permission: RestaurantOrderPermission;
  /** A condition on the order's money. */
  when?: "balance_due" | "paid";
}

const everywhere = ["table", "pickup", "delivery"] as const;
const inPlace = ["table", "pickup"] as const;
const brought = ["delivery"] as const;

/**
 * The first of a state is offered first. What is cooked can't be canceled any more, unless nobody comes for it or is at home.
 */
export const forwardTransitions: readonly ForwardTransition[] = [
  { from: "received", to: "preparing", sources: everywhere, permission: "restaurant_orders_prepare" },
  { from: "preparing", to: "ready", sources: everywhere, permission: "restaurant_orders_prepare" },
  { from: "ready", to: "served", sources: inPlace, permission: "restaurant_orders_serve" },
  { from: "ready", to: "dispatched", sources: brought, permission: "restaurant_orders_dispatch" },
  { from: "dispatched", to: "delivered", sources: brought, permission: "restaurant_orders_dispatch" },
  {
    from: "served",
    to: "awaiting_payment",
    sources: inPlace,
    permission: "restaurant_orders_collect",
    when: "balance_due",
  },
  { from: "served", to: "closed", sources: inPlace, permission: "restaurant_orders_collect", when: "paid" },
  {
    from: "delivered",
    to: "awaiting_payment",
    sources: brought,
    permission: "restaurant_orders_collect",
    when: "balance_due",
  },
  { from: "delivered", to: "closed", sources: brought, permission: "restaurant_orders_collect", when: "paid" },
  {
    from: "awaiting_payment",
    to: "closed",
    sources: everywhere,
    permission: "restaurant_orders_collect",
    when: "paid",
  },
  { from: "received", to: "canceled", sources: everywhere, permission: "restaurant_orders_cancel" },
  { from: "preparing", to: "canceled", sources: everywhere, permission: "restaurant_orders_cancel" },
  { from: "ready", to: "canceled", sources: ["pickup"], permission: "restaurant_orders_cancel" },
  { from: "dispatched", to: "canceled", sources: brought, permission: "restaurant_orders_cancel" },
];

const statuses = new Map<string, RestaurantOrderStatus>(
  Object.values(RESTAURANT_ORDER_STATUSES).map((status) => [status, status]),
);

const sources = new Map<string, RestaurantOrderSource>([
  ...["delivery", "domicilio", "shipping"].map((word) => [word, "delivery"] as const),
  ...["pickup", "recoger", "takeaway", "take_away"].map((word) => [word, "pickup"] as const),
  ...["table", "mesa", "dine_in", "dine-in"].map((word) => [word, "table"] as const),
]);

/** Whether an order is cooked and nobody has it yet. If it is canceled, its ingredients don't come back. */
export const isAwaitingGuest = (status: RestaurantOrderStatus): boolean =>
  status === "ready" || status === "dispatched";

/** The state of an order of any version, or of the bare word. An unknown one counts as just received. */
export function getRestaurantOrderStatus(order: unknown): RestaurantOrderStatus {
  const { restaurantStatus, status } = toFields(order);
  const word = isRecord(order) ? firstText(restaurantStatus, status) : order;
  return statuses.get(toLowerText(word).trim()) ?? "received";
}

export function getRestaurantOrderSource(order: unknown): RestaurantOrderSource {
  const { restaurantSource, fulfillmentType, sourceType, serviceMode } = toFields(order);
  const word = firstText(restaurantSource, fulfillmentType, sourceType, serviceMode);
  return sources.get(toLowerText(word).trim()) ?? "unknown";
}

/** A balance that nobody told isn't nothing: the order is still to be paid. */
export function isRestaurantOrderPaid(order: unknown): boolean {
  const { paymentStatus, paid, balanceDue } = toFields(order);
  if (paymentStatus === "paid" || paid === true) return true;
  if (balanceDue === null || toText(balanceDue).trim() === "") return false;
  const balance = Number(balanceDue);
  return Number.isFinite(balance) && balance <= 0;
}

/** So long after they ordered, guests have got their dishes. Some cooks say what they begin, and never that it is ready. */
const SERVED_AFTER_MS = 20 * 60_000;
const COOKED_AFTER_MS = 30 * 60_000;
/** What was ready late is served within this time, also where guests pay first and nobody marks it as served. */
const CARRIED_AFTER_MS = 10 * 60_000;

/** Whether a table's guests have paid for the order and eaten it. From then on, others may sit there. */
export function wasEaten(order: unknown, now: number): boolean {
  if (getRestaurantOrderSource(order) !== "table" || !isRestaurantOrderPaid(order)) return false;
  const status = getRestaurantOrderStatus(order);
  const { createdAt, items } = toFields(order);
  const longest = status === "preparing" ? COOKED_AFTER_MS : SERVED_AFTER_MS;
  const isJustReady = status === "ready" && asArray(items).some((item) => readReadyTime(item) > now - CARRIED_AFTER_MS);
  return !isJustReady && Date.parse(toText(createdAt)) < now - longest;
}

const readReadyTime = (item: unknown): number => Date.parse(toText(toFields(toFields(item).kitchen).readyAt));

/** The moves that its state, its kind and its money allow, whoever asks. */
export function getNextRestaurantOrderStatuses(order: unknown): RestaurantOrderStatus[] {
  const source = getRestaurantOrderSource(order);
  if (source === "unknown") return [];
  const status = getRestaurantOrderStatus(order);
  if (status === "canceled") return ["received"];
  return forwardTransitions
    .filter(({ from, sources: allowed }) => from === status && allowed.includes(source))
    .filter(({ when }) => !when || (when === "paid") === isRestaurantOrderPaid(order))
    .map(({ to }) => to);
}
