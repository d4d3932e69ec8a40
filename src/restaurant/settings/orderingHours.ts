import { toFields } from "../../core/rules/cloudValues";
import { createDateStyle } from "../../core/rules/dateTexts";
import { toText } from "../../core/rules/text";
import { readWallClock } from "../../core/rules/wallClock";
import {
  isUntouchedWeek,
  normalizeMenuSchedules,
  normalizeWeeklyHours,
  type RestaurantMenuSchedule,
  type RestaurantWeeklyHours,
  restaurantWeekDays,
} from "./openingHours";

/** When guests can order what, other than at a table: there somebody serves them. */
export interface OrderingHours {
  /** False if the restaurant takes orders at any hour. */
  ordersFollowHours: boolean;
  weeklyHours: RestaurantWeeklyHours;
  /** The schedules that are in use. */
  menuSchedules: RestaurantMenuSchedule[];
  timeZone: string;
}

/**
 * The hours from a restaurant's record, or from the cloud's answer. Until somebody has set the days, the restaurant is
 * never closed.
 */
export function readOrderingHours(restaurant: unknown): OrderingHours {
  const { ordersFollowHours, timeZone, ...stored } = toFields(restaurant);
  const weeklyHours = normalizeWeeklyHours(stored.weeklyHours);
  return {
    ordersFollowHours: typeof ordersFollowHours === "boolean" ? ordersFollowHours : !isUntouchedWeek(weeklyHours),
    weeklyHours,
    menuSchedules: normalizeMenuSchedules(stored.menuSchedules).filter(({ enabled }) => enabled),
    timeZone: toText(timeZone),
  };
}

export interface OrderedTime {
  now: string | number;
  /** The wanted time; empty for as soon as possible. */
  scheduledFor?: string;
}

/** The text for a guest who can't have their order at this time; empty if they can. */
export function describeClosedHours(hours: OrderingHours, time: OrderedTime): string {
  const { ordersFollowHours, weeklyHours, timeZone } = hours;
  if (!ordersFollowHours) return "";
  const clock = readWallClock(new Date(time.scheduledFor || time.now), timeZone);
  const opening = findOpening(weeklyHours, clock);
  if (opening && opening <= clock) return "";
  const closed = time.scheduledFor ? "A esa hora el restaurante está cerrado." : "El restaurante está cerrado.";
  if (!opening) return closed;
  const day = describeDay(opening, clock, Boolean(time.scheduledFor));
  return `${closed} Abre ${day} a las ${writeTime(opening)}`;
}

interface OrderedDish {
  name?: string;
  categoryId?: string;
}

/** Names the first dish that isn't offered then: breakfast at night. Empty where all are. */
export function describeUnservedDish(
  { menuSchedules, timeZone }: OrderingHours,
  dishes: readonly OrderedDish[],
  { now, scheduledFor }: OrderedTime,
): string {
  if (menuSchedules.length === 0) return "";
  const clock = readWallClock(new Date(scheduledFor || now), timeZone);
  const served = menuSchedules.filter((schedule) => isWithin(schedule, clock));
  // A menu without categories has all dishes.
  if (served.some(({ categoryIds }) => categoryIds.length === 0)) return "";
  for (const { name = "", categoryId = "" } of dishes) {
    const holdsDish = ({ categoryIds }: RestaurantMenuSchedule) => categoryIds.includes(categoryId);
    const schedule = menuSchedules.find(holdsDish);
    if (!schedule || served.some(holdsDish)) continue;
    const [start, end] = [schedule.start, schedule.end].map((time) => writeTime(atTime(clock, time)));
    return `${name} es del menú «${schedule.label}», que se pide de ${start} a ${end}`;
  }
  return "";
}

const DAY_MS = 24 * 60 * 60_000;

/** When the hours begin that run at the moment, or else the next ones; undefined for a restaurant that never opens. */
function findOpening(weeklyHours: RestaurantWeeklyHours, clock: Date): Date | undefined {
  // Yesterday's may end after midnight.
  for (let day = -1; day <= 7; day++) {
    const date = new Date(clock.getTime() + day * DAY_MS);
    const { enabled, open, close } = weeklyHours[getWeekDay(date).id];
    const opensAt = atTime(date, open);
    const closesAt = atTime(date, close).getTime() + (close <= open ? DAY_MS : 0);
    if (enabled && clock.getTime() < closesAt) return opensAt;
  }
  return undefined;
}

function isWithin({ start, end }: RestaurantMenuSchedule, clock: Date): boolean {
  const [startsAt, endsAt] = [atTime(clock, start), atTime(clock, end)];
  return start < end ? startsAt <= clock && clock < endsAt : startsAt <= clock || clock < endsAt;
}

/** The restaurant's clock is read as if it stood in London's winter: `readWallClock`. */
const atTime = (date: Date, time: string) => new Date(`${date.toISOString().slice(0, 10)}T${time}:00Z`);
const getWeekDay = (date: Date) => restaurantWeekDays[(date.getUTCDay() + 6) % 7] ?? restaurantWeekDays[0];

const timeStyle = createDateStyle({ hour: "numeric", minute: "2-digit", timeZone: "UTC" });

/** "8:00 a. m." ends a sentence by itself. */
const writeTime = (time: Date) => timeStyle.format(time);

function describeDay(opening: Date, clock: Date, isLater: boolean): string {
  const days = (atTime(opening, "00:00").getTime() - atTime(clock, "00:00").getTime()) / DAY_MS;
  if (days <= 1 && !isLater) return days === 0 ? "hoy" : "mañana";
  return `el ${getWeekDay(opening).label.toLowerCase()}`;
}
