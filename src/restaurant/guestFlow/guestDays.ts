import { createDateStyle } from "../../core/rules/dateTexts";
import { compareTexts } from "../../core/rules/text";
import { readWallClock } from "../../core/rules/wallClock";
import { type GuestFlowEntry, getGuestFlowNextStatuses } from "../guest/guestFlow";

/** What the restaurant's own clock shows: days and times of reservations are its own, wherever the device is. */
const dayStyle = createDateStyle({ weekday: "long", day: "numeric", month: "long", timeZone: "UTC" });
const momentStyle = createDateStyle({
  weekday: "short",
  day: "numeric",
  month: "short",
  hour: "numeric",
  minute: "2-digit",
  timeZone: "UTC",
});
const clockStyle = createDateStyle({ hour: "numeric", minute: "2-digit", timeZone: "UTC" });

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
/** The day begins at five: after midnight it is still the same evening. */
const DAY_BEGINS_MS = 5 * 60 * MINUTE_MS;

const toDay = (time: number) => new Date(time).toISOString().slice(0, 10);

/** "vie, 25 dic, 7:30 p. m."; what isn't a time stays as it is. */
export function describeReservedTime(moment: string): string {
  const time = Date.parse(`${moment}Z`);
  return Number.isNaN(time) ? moment : momentStyle.format(time);
}

/** "7:30 p. m." */
export function describeClock(serviceTime: string): string {
  const time = Date.parse(`2000-01-01T${serviceTime}Z`);
  return Number.isNaN(time) ? serviceTime : clockStyle.format(time);
}

/** "viernes, 25 de diciembre"; empty for what isn't a day. */
export function describeFullDay(day: string): string {
  const time = Date.parse(day);
  return Number.isNaN(time) ? "" : dayStyle.format(time);
}

/** "Hoy", and for other days which one it is. */
export function describeDay(day: string, today: string): { name: string; date: string } {
  const distance = (Date.parse(day) - Date.parse(today)) / DAY_MS;
  const date = describeFullDay(day);
  const name = { "-1": "Ayer", 0: "Hoy", 1: "Mañana" }[distance];
  return name ? { name, date } : { name: date || "Sin fecha", date: "" };
}

/** How long the guests have waited, against what was promised. */
export interface GuestDelay {
  minutes: number;
  isLong: boolean;
}

export interface GuestsShown {
  entry: GuestFlowEntry;
  day: string;
  /** True if they come on another day. */
  isLater: boolean;
  /** The delay of guests who should be there already, or who wait at the door. */
  delay?: GuestDelay;
}

export interface GuestDay {
  day: string;
  guests: GuestsShown[];
  /** How many people are still to come, or wait. */
  partyCount: number;
  personCount: number;
}

export interface GuestClock {
  /** Milliseconds. */
  now: number;
  timeZone: unknown;
}

const getLocalTime = ({ now, timeZone }: GuestClock): number => readWallClock(new Date(now), timeZone).getTime();

/** The day of the present evening. */
export const getServiceDay = (clock: GuestClock): string => toDay(getLocalTime(clock) - DAY_BEGINS_MS);

const LATE_MINUTES = 15;

const isExpected = ({ status }: GuestFlowEntry) => ["booked", "confirmed", "waiting", "notified"].includes(status);

/**
 * Entries of one kind: those of today and later in their order, and apart from them the past and forgotten ones, the
 * newest first.
 */
export function sortGuests(entries: readonly GuestFlowEntry[], kind: GuestFlowEntry["kind"], clock: GuestClock) {
  const today = getServiceDay(clock);
  const shown = entries
    .filter((entry) => entry.kind === kind)
    .map((entry): GuestsShown => {
      const day = findDay(entry, clock);
      return { entry, day, isLater: day > today, delay: findDelay(entry, clock) };
    })
    .sort((one, other) => compareTexts(getOrder(one), getOrder(other)));
  const isOpen = ({ entry, day }: GuestsShown) => getGuestFlowNextStatuses(entry).length > 0 && (!day || day >= today);
  const open = shown.filter(isOpen);
  const days = [...new Set(open.map(({ day }) => day))].sort().map((day): GuestDay => {
    const guests = open.filter((found) => found.day === day);
    const expected = guests.filter(({ entry }) => isExpected(entry));
    const personCount = expected.reduce((count, { entry }) => count + entry.partySize, 0);
    return { day, guests, partyCount: expected.length, personCount };
  });
  return { today, days, past: shown.filter((found) => !isOpen(found)).reverse() };
}

/** Guests who already sit come after all who are still to be received that day. */
const getOrder = ({ entry, day }: GuestsShown): string => {
  const { kind, createdAt, serviceDate, serviceTime } = entry;
  const time = kind === "waitlist" ? createdAt : `${serviceDate} ${serviceTime}`;
  return [day, isExpected(entry) ? 0 : 1, time].join(" ");
};

/** Who has reserved for after midnight still comes this evening. Later evenings keep the days that guests were told. */
function findDay({ kind, serviceDate, serviceTime, createdAt }: GuestFlowEntry, clock: GuestClock): string {
  if (kind === "reservation") {
    const reserved = Date.parse(`${serviceDate}T${serviceTime}Z`);
    const today = getServiceDay(clock);
    return !Number.isNaN(reserved) && toDay(reserved - DAY_BEGINS_MS) === today ? today : serviceDate;
  }
  const arrived = Date.parse(createdAt);
  return Number.isNaN(arrived) ? "" : getServiceDay({ now: arrived, timeZone: clock.timeZone });
}

function findDelay(entry: GuestFlowEntry, clock: GuestClock): GuestDelay | undefined {
  if (!isExpected(entry)) return undefined;
  const isWaiting = entry.kind === "waitlist";
  const since = isWaiting
    ? Date.parse(entry.createdAt) - clock.now
    : Date.parse(`${entry.serviceDate}T${entry.serviceTime}Z`) - getLocalTime(clock);
  const minutes = Math.floor(-since / MINUTE_MS);
  if (Number.isNaN(minutes) || (!isWaiting && minutes < 1)) return undefined;
  const limit = isWaiting ? entry.quotedWaitMinutes : LATE_MINUTES;
  return { minutes: Math.max(0, minutes), isLong: minutes > limit };
}
