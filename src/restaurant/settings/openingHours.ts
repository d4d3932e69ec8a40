import { toFields } from "../../core/rules/cloudValues";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { keepFirstOfEachId, readSettingId } from "./settingIds";

export const restaurantWeekDays = [
  { id: "monday", label: "Lunes" },
  { id: "tuesday", label: "Martes" },
  { id: "wednesday", label: "Miércoles" },
  { id: "thursday", label: "Jueves" },
  { id: "friday", label: "Viernes" },
  { id: "saturday", label: "Sábado" },
  { id: "sunday", label: "Domingo" },
] as const;

/** Times of day as "08:00". A day may end after midnight, so the end can come before the beginning. */
export interface DayHours {
  enabled: boolean;
  open: string;
  close: string;
}

export type RestaurantWeeklyHours = Record<(typeof restaurantWeekDays)[number]["id"], DayHours>;

/** When some of the menu's categories are offered, such as breakfast. */
export interface RestaurantMenuSchedule {
  id: string;
  label: string;
  enabled: boolean;
  start: string;
  end: string;
  categoryIds: string[];
}

const OPENING = "08:00";
const CLOSING = "22:00";
const MOST_SCHEDULES = 12;
export const MOST_CATEGORIES = 80;

export function normalizeWeeklyHours(stored: unknown): RestaurantWeeklyHours {
  const week = toFields(stored);
  const readDay = (name: string): DayHours => {
    const day = toFields(week[name]);
    return {
      enabled: day.enabled !== false,
      open: readTimeOfDay(day.open, OPENING),
      close: readTimeOfDay(day.close, CLOSING),
    };
  };
  return Object.fromEntries(restaurantWeekDays.map(({ id }) => [id, readDay(id)])) as RestaurantWeeklyHours;
}

/** Whether the hours are still those of a new restaurant. */
export function isUntouchedWeek(week: RestaurantWeeklyHours): boolean {
  return Object.values(week).every(({ enabled, open, close }) => enabled && open === OPENING && close === CLOSING);
}

/** The schedules of a restaurant that has none yet. Guests see one only once it is switched on. */
const defaultMenuSchedules: readonly RestaurantMenuSchedule[] = [
  { id: "breakfast", label: "Desayuno", enabled: false, start: "06:00", end: "11:00", categoryIds: [] },
  { id: "lunch", label: "Almuerzo", enabled: false, start: "11:00", end: "16:00", categoryIds: [] },
  { id: "dinner", label: "Cena", enabled: false, start: "16:00", end: "23:00", categoryIds: [] },
];

/** The schedules as their settings show them. */
export function getEditedMenuSchedules(stored: unknown): readonly RestaurantMenuSchedule[] {
  const schedules = normalizeMenuSchedules(stored);
  return schedules.length > 0 ? schedules : defaultMenuSchedules;
}

/** The schedules, each id once: the first holds. */
export function normalizeMenuSchedules(stored: unknown): RestaurantMenuSchedule[] {
  return keepFirstOfEachId(asArray(stored).slice(0, MOST_SCHEDULES).map(normalizeMenuSchedule));
}

function normalizeMenuSchedule(stored: unknown, index: number): RestaurantMenuSchedule {
  const schedule = toFields(stored);
  const categoryIds = asArray(schedule.categoryIds).map((categoryId) => sanitizePlainText(categoryId, 120));
  return {
    id: readSettingId(schedule.id, `menu-${index + 1}`),
    label: sanitizePlainText(schedule.label, 60) || `Menú ${index + 1}`,
    enabled: schedule.enabled === true,
    start: readTimeOfDay(schedule.start, OPENING),
    end: readTimeOfDay(schedule.end, CLOSING),
    categoryIds: [...new Set(categoryIds)].filter(Boolean).slice(0, MOST_CATEGORIES),
  };
}

/** Reads a time of day. Some records hold seconds too. */
function readTimeOfDay(stored: unknown, fallback: string): string {
  const time = sanitizePlainText(stored, 5);
  return /^([01]\d|2[0-3]):[0-5]\d$/.test(time) ? time : fallback;
}
