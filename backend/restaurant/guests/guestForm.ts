import { refuse } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import type { Restaurant } from "../openRestaurant";
import { readLocalMinute } from "./storedGuests";

const CLOCK = /^([01]\d|2[0-3]):[0-5]\d$/;
const DAY_MS = 24 * 60 * 60_000;

/** Returns false for a day that doesn't exist, such as "2026-02-30". */
function isDay(text: string): boolean {
  const time = /^\d{4}-\d\d-\d\d$/.test(text) ? Date.parse(text) : Number.NaN;
  return !Number.isNaN(time) && new Date(time).toISOString().startsWith(text);
}

/** Reads the day and time that somebody asks for, by the restaurant's own calendar. */
export function readReservedTime(restaurant: Restaurant, request: PlainRecord, mostDaysAhead: number) {
  const [serviceDate, serviceTime] = [readText(request, "serviceDate"), readText(request, "serviceTime")];
  if (!isDay(serviceDate) || !CLOCK.test(serviceTime)) throw refuse("Elige la fecha y la hora de la reserva.");
  const today = readLocalMinute(restaurant).slice(0, 10);
  if (serviceDate < today) throw refuse("Esa fecha ya pasó. Elige otra.");
  if (Date.parse(serviceDate) - Date.parse(today) > mostDaysAhead * DAY_MS) {
    throw refuse(`Se puede reservar hasta con ${mostDaysAhead} días de anticipación. Elige una fecha más cercana.`);
  }
  return { serviceDate, serviceTime };
}

/** Reads the number of people. Refuses an impossible one instead of changing it. */
export function readPartySize({ partySize }: PlainRecord): number {
  const count = Number(partySize);
  if (Number.isInteger(count) && count >= 1 && count <= 50) return count;
  throw refuse("Escribe cuántas personas vienen: de 1 a 50.");
}
