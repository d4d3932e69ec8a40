import { toText } from "./text";

/** The restaurant's local date and time, expressed as if they were UTC, so that they can be calculated with. */
export function readWallClock(now: Date, timeZone: unknown): Date {
  const shown = getClockStyle(toText(timeZone) || "America/Bogota").formatToParts(now);
  const part = (type: Intl.DateTimeFormatPartTypes) => Number(shown.find((found) => found.type === type)?.value);
  return new Date(Date.UTC(part("year"), part("month") - 1, part("day"), part("hour"), part("minute")));
}

/**
 * Noon of the day that it is in Colombia, by the calendar of this machine. For rules that compare with that calendar: the
 * cloud's servers are five hours ahead, and a traveller's phone is anywhere.
 */
export function getColombianNoon(now: Date): Date {
  const [day] = readWallClock(now, "America/Bogota").toISOString().split("T");
  return new Date(`${day}T12:00`);
}

const clockStyles = new Map<string, Intl.DateTimeFormat>();

/** For an unknown time zone, the device's own. */
function getClockStyle(timeZone: string): Intl.DateTimeFormat {
  const style = clockStyles.get(timeZone) ?? createClockStyle(timeZone);
  clockStyles.set(timeZone, style);
  return style;
}

function createClockStyle(timeZone?: string): Intl.DateTimeFormat {
  const parts = { year: "numeric", month: "numeric", day: "numeric", hour: "numeric", minute: "numeric" } as const;
  try {
    return new Intl.DateTimeFormat("en-US", { ...parts, hourCycle: "h23", timeZone });
  } catch {
    return createClockStyle();
  }
}
