import type { GuestForm } from "../../../src/restaurant/guest/guestFlow";
import { normalizeGuestFlowSettings } from "../../../src/restaurant/settings/guestFlowSettings";
import type { FunctionCall } from "../../functionCall";
import type { Restaurant } from "../openRestaurant";
import { findGuests, readLocalMinute, type StoredGuests } from "./storedGuests";

/**
 * Reservations share a restaurant's places. Each takes its own for one turn. A request that diners have sent holds
 * places before anybody has answered it, but only so many of them for each network:
 *
 *   asked for ──► holds its places, as far as its network's requests hold no more than ten ──► confirmed: holds all
 *
 * Otherwise one request for forty invented people would close an hour to everybody else.
 */
const MOST_UNANSWERED_PLACES = 10;

const MINUTE_MS = 60_000;
/** The statuses of guests who are coming, or are there already. */
const HOLDING = ["booked", "confirmed", "seated"];

type Reservation = Pick<GuestForm, "serviceDate" | "serviceTime" | "partySize"> & Pick<StoredGuests, "formId">;

/** Returns when guests are expected. Only comparable with other times of the restaurant's own clock. */
export const toMoment = ({ serviceDate, serviceTime }: Pick<GuestForm, "serviceDate" | "serviceTime">): number =>
  Date.parse(`${serviceDate}T${serviceTime}Z`);

export const readLocalMoment = (restaurant: Restaurant): number => Date.parse(`${readLocalMinute(restaurant)}Z`);

/** Returns false if at some moment of the reservation's turn there would be more people than the restaurant allows. */
export function hasPlaces(restaurant: Restaurant, asked: Reservation): boolean {
  const { capacityPerSlot, defaultTurnMinutes } = normalizeGuestFlowSettings(restaurant.settings.guestFlow);
  const turnMs = defaultTurnMinutes * MINUTE_MS;
  const start = toMoment(asked);
  // A late dinner reaches into the next day, so its reservations count as well.
  const days = new Set(
    [start - turnMs, start, start + turnMs].map((time) => new Date(time).toISOString().slice(0, 10)),
  );
  const others = [...days]
    .flatMap((serviceDate) => findGuests(restaurant, { kind: "reservation", serviceDate }))
    .filter(({ status, formId }) => HOLDING.includes(status) && formId !== asked.formId)
    .map((other) => ({ from: toMoment(other), places: countHeldPlaces(other) }))
    .filter(({ from }) => Math.abs(from - start) < turnMs);
  const countAt = (moment: number) =>
    others.filter(({ from }) => from <= moment && moment < from + turnMs).reduce((sum, { places }) => sum + places, 0);
  // The number of people grows only when somebody arrives, so only these moments are checked.
  const arrivals = [start, ...others.map(({ from }) => from).filter((from) => from > start)];
  return Math.max(...arrivals.map(countAt)) + asked.partySize <= capacityPerSlot;
}

const countHeldPlaces = ({ status, placesUnanswered, partySize }: StoredGuests): number =>
  status === "booked" ? (placesUnanswered ?? partySize) : partySize;

/**
 * Returns true if a request that held too few places is confirmed although others have taken them. Only the restaurant
 * knows whether it can receive these guests as well.
 */
export const isOverbooked = (restaurant: Restaurant, confirmed: StoredGuests): boolean =>
  (confirmed.placesUnanswered ?? confirmed.partySize) < confirmed.partySize && !hasPlaces(restaurant, confirmed);

/** Returns how many places a diner's request holds until the restaurant answers it, and for which network they count. */
export function holdPlaces(
  restaurant: Restaurant,
  call: FunctionCall,
  { formId, partySize }: Reservation,
): Pick<StoredGuests, "network" | "placesUnanswered"> {
  const network = call.callerNetwork;
  const now = readLocalMoment(restaurant);
  const known = findGuests(restaurant, { network }).filter((other) => other.formId !== formId && toMoment(other) > now);
  const left = MOST_UNANSWERED_PLACES - known.reduce((sum, other) => sum + countHeldPlaces(other), 0);
  return left > 0 ? { network, placesUnanswered: Math.min(partySize, left) } : { network: "", placesUnanswered: 0 };
}
