import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { sanitizePlainText } from "../../core/rules/text";

/** How a restaurant slows down or stops the orders from its menu while the kitchen can't keep up. */
export interface RestaurantDemandControl {
  status: "open" | "busy" | "paused";
  /** The text for guests while orders are paused. */
  pauseMessage: string;
  normalPrepMinutes: number;
  busyPrepMinutes: number;
  /** The minutes that guests are told now. */
  promisedPrepMinutes: number;
  scheduledOrderingEnabled: boolean;
  /** The earliest and the latest that an order can be scheduled for, and the steps between. */
  minimumLeadMinutes: number;
  maximumAdvanceDays: number;
  slotMinutes: number;
}

export const demandStatusLabels: Readonly<Record<RestaurantDemandControl["status"], string>> = {
  open: "Abierto",
  busy: "Alta demanda",
  paused: "Pausado",
};

const DEFAULT_PAUSE_MESSAGE = "En este momento no estamos recibiendo pedidos en línea.";

export function normalizeRestaurantDemandControl(stored: unknown): RestaurantDemandControl {
  const control = toFields(stored);
  const status = readStatus(control.status);
  const normalPrepMinutes = numberWithin(5, 240, 25)(control.normalPrepMinutes);
  const busyPrepMinutes = Math.max(normalPrepMinutes, numberWithin(5, 360, 45)(control.busyPrepMinutes));
  return {
    status,
    pauseMessage: sanitizePlainText(control.pauseMessage, 180) || DEFAULT_PAUSE_MESSAGE,
    normalPrepMinutes,
    busyPrepMinutes,
    promisedPrepMinutes: status === "busy" ? busyPrepMinutes : normalPrepMinutes,
    scheduledOrderingEnabled: control.scheduledOrderingEnabled === true,
    minimumLeadMinutes: numberWithin(15, 1_440, 45)(control.minimumLeadMinutes),
    maximumAdvanceDays: numberWithin(1, 60, 7)(control.maximumAdvanceDays),
    slotMinutes: numberWithin(15, 120, 30)(control.slotMinutes),
  };
}

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;

interface ScheduledTime {
  valid: boolean;
  /** ISO; empty for as soon as possible. */
  scheduledFor: string;
}

/** Whether a guest can have it then. `chosen` is what a field for date and time holds, or an ISO time. */
export function validateRestaurantScheduledFor(
  chosen: unknown,
  { scheduledOrderingEnabled, minimumLeadMinutes, maximumAdvanceDays }: RestaurantDemandControl,
  now = Date.now(),
): ScheduledTime {
  const text = sanitizePlainText(chosen, 50);
  if (!text) return { valid: true, scheduledFor: "" };
  const time = Date.parse(text);
  const isInReach = time >= now + minimumLeadMinutes * MINUTE_MS && time <= now + maximumAdvanceDays * DAY_MS;
  const valid = scheduledOrderingEnabled && isInReach;
  return { valid, scheduledFor: valid ? new Date(time).toISOString() : "" };
}

function readStatus(stored: unknown): RestaurantDemandControl["status"] {
  const status = sanitizePlainText(stored, 20).toLowerCase();
  return status === "busy" || status === "paused" ? status : "open";
}
