/*
 * Adds reservations and a waiting list around the restaurant's current time. Both lists go through
 * the same path: an entry is normalized as a guest form, kept with keepForm, and kept again with
 * the one field that the form does not supply, which is the status of a reservation or the arrival
 * time of a waiting party.
 */
import { normalizeGuestFlowEntry } from "../../../src/restaurant/guest/guestFlow";
import { addTime } from "../../chance";
import { keepForm, keepGuests, readLocalMinute } from "../../restaurant/guests/storedGuests";
import type { Restaurant } from "../../restaurant/openRestaurant";

const MINUTE_MS = 60_000;
/**
 * HOUR and DAY count minutes, not milliseconds, so that they fit `inMinutes`: DAY is 1,440.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/**
 * Reservations, in the order in which the guests are expected. Those from the menu wait for the restaurant's answer.
 */
const reservations = [
  { inMinutes: -25, guestDisplayName: "Familia Mejía", partySize: 5, guestPhone: "300 555 0142", status: "confirmed" },
  { inMinutes: 50, guestDisplayName: "Paula Castro", partySize: 2, guestPhone: "310 555 0187", referenceCode: "7K2M" },
  { inMinutes: 90, guestDisplayName: "Aniversario Rojas", partySize: 8, status: "confirmed", note: "Traen torta." },
  { inMinutes: DAY, guestDisplayName: "Hernán Díaz", partySize: 4, guestPhone: "301 555 0110", referenceCode: "P4QD" },
  { inMinutes: 8 * DAY, guestDisplayName: "Oficina Lumen", partySize: 12, guestPhone: "320 555 0175" },
];

/**
 * The first party has waited 32 minutes against a quoted 20, so it is overdue; the second is at 6
 * of 30.
 */
const waiting = [
  { minutesAgo: 32, guestDisplayName: "Carolina", partySize: 2, quotedWaitMinutes: 20, guestPhone: "311 555 0163" },
  { minutesAgo: 6, guestDisplayName: "Grupo de Iván", partySize: 6, quotedWaitMinutes: 30, referenceCode: "14" },
];

/** Rounds a time down to a quarter of an hour, since nobody reserves for 7:47. */
const toQuarter = (time: string) => addTime(time, -(Date.parse(time) % (15 * MINUTE_MS)));

export function addSampleGuests(restaurant: Restaurant): void {
  const { now } = restaurant.draft;
  for (const { inMinutes, status = "booked", ...guests } of reservations) {
    // The form takes the date and the time apart, both in the restaurant's local time, so the
    // rounded UTC time is converted before it is split at the "T".
    const [serviceDate, serviceTime] = readLocalMinute(
      restaurant,
      toQuarter(addTime(now, inMinutes * MINUTE_MS)),
    ).split("T");
    const form = normalizeGuestFlowEntry({ ...guests, serviceDate, serviceTime });
    keepGuests(restaurant, { ...keepForm(restaurant, `sample/${guests.guestDisplayName}`, form).guests, status });
  }
  for (const { minutesAgo, ...guests } of waiting) {
    const form = normalizeGuestFlowEntry({ ...guests, kind: "waitlist" });
    const kept = keepForm(restaurant, `sample/${guests.guestDisplayName}`, form).guests;
    // The creation time is moved into the past here, or both parties would seem to have just
    // arrived.
    keepGuests(restaurant, { ...kept, createdAt: addTime(now, -minutesAgo * MINUTE_MS) });
  }
}
