/**
 * Formats times as short es-CO dates, with "Sin fecha" for those that don't parse.
 */
const style = new Intl.DateTimeFormat("es-CO", {
  day: "2-digit",
  month: "short",
  hour: "2-digit",
  minute: "2-digit",
});

export function formatSyncCenterDate(time: string): string {
  const moment = Date.parse(time);
  return Number.isNaN(moment) ? "Sin fecha" : style.format(moment);
}
