import { isVoid } from "../../core/rules/orderState";
import { toText } from "../../core/rules/text";
import { isLayawayPaid, type LayawayWithStatus } from "./creditStatus";
import {
  addLocalDays,
  getCalendarDaysBetween,
  getLayawayNextDueDate,
  type ScheduledLayaway,
  toLocalDateKey,
} from "./layawayDates";

export interface LayawayReminderPlan {
  /** Equal for the same credit, day and offset, so that an existing reminder is recognised. */
  id: number;
  layawayId: string;
  dueDate: string;
  /** How many days in advance; 0 on the day itself. */
  offsetDays: number;
  at: Date;
  title: string;
  body: string;
}

interface ReminderRequest {
  layaways?: readonly (LayawayWithStatus & ScheduledLayaway & { id?: unknown })[];
  storeId?: string;
  offsets?: readonly unknown[];
  now?: Date;
  maxPlans?: number;
}

const MOST_PLANS = 120;
const REMINDER_HOUR = 9;

/**
 * The reminders that a device should set, earliest first. Leaves out those for today, which the application shows
 * itself.
 */
export function buildLayawayReminderPlans({
  layaways = [],
  storeId = "",
  offsets = [0],
  now = new Date(),
  maxPlans = MOST_PLANS,
}: ReminderRequest): LayawayReminderPlan[] {
  const today = toLocalDateKey(now);
  if (!storeId || !today) return [];
  const cleanOffsets = readOffsets(offsets);
  const plans = layaways.flatMap((layaway) => {
    const layawayId = toText(layaway.id).trim();
    const dueDate = getLayawayNextDueDate(layaway);
    if (!layawayId || !dueDate || isVoid(layaway) || isLayawayPaid(layaway)) return [];
    return cleanOffsets.flatMap((offsetDays): LayawayReminderPlan[] => {
      const day = addLocalDays(dueDate, -offsetDays);
      if ((getCalendarDaysBetween(today, day) ?? 0) <= 0) return [];
      const id = hashLayawayReminderKey([storeId, layawayId, dueDate, offsetDays].join(":"));
      return [{ id, layawayId, dueDate, offsetDays, at: toMoment(day, REMINDER_HOUR), ...describe(offsetDays) }];
    });
  });
  const limit = Math.max(1, Math.floor(maxPlans) || MOST_PLANS);
  return plans.sort((one, other) => one.at.getTime() - other.at.getTime()).slice(0, limit);
}

function readOffsets(offsets: readonly unknown[]): number[] {
  const days = offsets.map((offset) => Math.max(0, Math.floor(Number(offset))));
  return [...new Set(days)].filter(Number.isFinite);
}

function toMoment(day: string, hour: number): Date {
  const [year = 0, month = 1, date] = day.split("-").map(Number);
  return new Date(year, month - 1, date, hour);
}

function describe(offsetDays: number): Pick<LayawayReminderPlan, "title" | "body"> {
  return offsetDays === 0
    ? { title: "Fiado por cobrar hoy", body: "Tienes un fiado programado para cobrar hoy." }
    : { title: "Fiado próximo a vencer", body: `Tienes un fiado que vence en ${offsetDays} días.` };
}

const MOST_NOTIFICATION_ID = 2_147_483_647;

/** A 32-bit FNV-1a hash, limited to the numbers that phones accept for notifications. */
export function hashLayawayReminderKey(text: string): number {
  let hash = 2_166_136_261;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 16_777_619);
  }
  return Math.max(1, (hash >>> 0) % MOST_NOTIFICATION_ID);
}
