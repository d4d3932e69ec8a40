import { toTimestampMs } from "./timestamps";

/**
 * Makes the style only when something is written in it: on a cheap phone that takes longer than all that a page draws.
 */
export function createDateStyle(options: Intl.DateTimeFormatOptions): Pick<Intl.DateTimeFormat, "format"> {
  let style: Intl.DateTimeFormat | undefined;
  return {
    format(date) {
      style ??= new Intl.DateTimeFormat("es-CO", options);
      return style.format(date);
    },
  };
}

const momentStyle = createDateStyle({ dateStyle: "medium", timeStyle: "short" });

/** "5/03/2026, 2:07 p. m."; `missing` for what isn't a date. */
export function formatDateAndTime(moment: unknown, missing = ""): string {
  const time = toTimestampMs(moment);
  return time === undefined ? missing : momentStyle.format(time);
}

/** A local date and time as input fields want it: "2026-03-05T19:30". */
export function toLocalMinute(moment: string | number): string {
  const time = new Date(moment);
  return new Date(time.getTime() - time.getTimezoneOffset() * 60_000).toISOString().slice(0, 16);
}
