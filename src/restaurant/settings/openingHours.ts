import { toFields } from "../../core/rules/cloudValues";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { keepFirstOfEachId, readSettingId } from "./settingIds";

const WEEK_DAYS = ["monday", "tuesday", "wednesday", "thursday", "friday", "saturday", "sunday"] as const;

/** Times of day as "08:00". A day may end after midnight, so the end can come before the beginning. */
interface DayHours {
  enabled: boolean;
  open: string;
  close: string;
}

export type RestaurantWeeklyHours = Record<(typeof WEEK_DAYS)[number], DayHours>;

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
const MOST_CATEGORIES = 80;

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
  return Object.fromEntries(WEEK_DAYS.map((name) => [name, readDay(name)])) as RestaurantWeeklyHours;
}

/** Of two with the same id the first holds. */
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

/** Some records hold seconds too. */
function readTimeOfDay(stored: unknown, fallback: string): string {
  const time = sanitizePlainText(stored, 5);
  return /^([01]\d|2[0-3]):[0-5]\d$/.test(time) ? time : fallback;
}
