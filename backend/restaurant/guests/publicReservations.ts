/*
 * Takes a diner's reservation without an account and stores it as a booked entry that waits for
 * the restaurant's answer. The request is first read into a form, which `keepForm` compares with
 * what is stored under the same form id. Only a new or corrected form then passes the checks on
 * hours, places and attempts, and only such a form notifies the staff.
 */
import { drawRandomCharacters } from "../../../src/core/rules/codes";
import { isWholePhone, sanitizePlainText } from "../../../src/core/rules/text";
import type { GuestForm } from "../../../src/restaurant/guest/guestFlow";
import {
  type GuestFlowSettings,
  normalizeGuestFlowSettings,
  takesPublicReservations,
} from "../../../src/restaurant/settings/guestFlowSettings";
import { describeClosedHours, readOrderingHours } from "../../../src/restaurant/settings/orderingHours";
import { addTime } from "../../chance";
import { countAttempt } from "../../deviceAccess/attempts";
import { limitForNetwork } from "../../deviceAccess/storeNetworks";
import { refuse } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import type { FunctionCall } from "../../functionCall";
import { readText } from "../../plainData";
import { findCatalogStore } from "../../publishedStores";
import { toStoreKey } from "../../storePlace";
import { notifyStaff } from "../../teamNotices";
import { findRestaurant, type Restaurant } from "../openRestaurant";
import { tellOfOrders } from "../restaurantOrders";
import { readPartySize, readReservedTime } from "./guestForm";
import { hasPlaces, holdPlaces, readLocalMoment, toMoment } from "./places";
import { findGuests, keepForm, readFormId, type StoredGuests } from "./storedGuests";

/**
 * Must equal the version that the request carries, so changing it refuses forms that still send
 * the former one.
 */
const CONSENT_VERSION = "restaurant-reservation-v1";
/**
 * The most reservations and corrections from one network. All phones of a neighbourhood can share one, but nobody should
 * fill the list or ring the staff all evening.
 */
const MOST_IN_HOUR = 10;
/**
 * The refusal speaks of one hour, so it has to change together with `windowMs`.
 */
const REQUEST_LIMIT = {
  windowMs: 60 * 60_000,
  refusal: "Desde tu conexión llegaron muchas reservas en poco tiempo. Inténtalo en una hora o llama al restaurante.",
};

/** Takes a reservation from a diner without an account. The restaurant confirms or refuses it. */
export function requestReservation(request: PlainRecord, call: FunctionCall): PlainRecord {
  const restaurant = findRestaurant(call.draft, findCatalogStore(call, readText(request, "catalogId")));
  const flow = normalizeGuestFlowSettings(restaurant?.settings.guestFlow);
  if (!restaurant || !takesPublicReservations(flow)) throw refuse("Este restaurante no recibe reservas por aquí.");
  const formId = readFormId(request, "diner");
  const [known] = findGuests(restaurant, { formId });
  // A form sent again keeps its code. With a newly drawn one, `keepForm` would find a difference
  // and take an identical form for a correction.
  const form = { ...readRequest(restaurant, request, flow), referenceCode: known?.referenceCode || drawCode() };
  // An identical form skips this callback, so a repeat isn't refused because the hour has filled
  // up since. A refusal in here leaves the earlier entry in place, because `keepForm` deletes it
  // only afterwards.
  const { guests, isNew } = keepForm(restaurant, formId, form, () => {
    // The form id leaves the diner's own earlier entry out of the sums. With 20 places and 14
    // taken by others, a correction from 4 to 6 people fits.
    const asked = { ...form, formId };
    requireOpenHours(restaurant, form);
    if (!hasPlaces(restaurant, asked)) {
      throw refuse("No quedan cupos para ese grupo a esa hora. Prueba otra hora u otro día.");
    }
    // Comes after the checks, so a full or closed hour uses up no attempt.
    countRequest(restaurant, call);
    // If the network's other requests hold 7 places, a party of 5 holds 3 until it is answered.
    return { consentVersion: CONSENT_VERSION, consentedAt: call.now, ...holdPlaces(restaurant, call, asked) };
  });
  if (isNew) tellStaff(restaurant, guests);
  return { referenceCode: guests.referenceCode };
}

/** Returns a code that is short enough to be said at the door. */
const drawCode = () => drawRandomCharacters(4).toUpperCase();

function readRequest(restaurant: Restaurant, request: PlainRecord, flow: GuestFlowSettings): GuestForm {
  if (request.privacyConsent !== true || request.consentVersion !== CONSENT_VERSION) {
    throw refuse("Autoriza el uso de tus datos para gestionar esta reserva.");
  }
  const guestDisplayName = sanitizePlainText(request.guestDisplayName, 80).trim();
  const guestPhone = sanitizePlainText(request.guestPhone, 30).trim();
  if (!guestDisplayName) throw refuse("Escribe el nombre para la reserva.");
  if (!isWholePhone(guestPhone)) throw refuse("Escribe un teléfono de contacto válido.");
  const time = readReservedTime(restaurant, request, flow.maxAdvanceDays);
  const partySize = readPartySize(request);
  // `requestReservation` replaces the empty code.
  const rest = { quotedWaitMinutes: 0, referenceCode: "", note: "" };
  return { kind: "reservation", guestDisplayName, guestPhone, partySize, ...time, ...rest };
}

function requireOpenHours(restaurant: Restaurant, asked: GuestForm): void {
  const { draft, settings } = restaurant;
  // Both moments are local times read as UTC, so only their difference is real: 18:00 to 19:30
  // gives 90 minutes, which are added to the true current time. Seconds are cut off, so asking for
  // the current minute gives 0 and is refused.
  const aheadMs = toMoment(asked) - readLocalMoment(restaurant);
  if (aheadMs <= 0) throw refuse("Esa hora ya pasó. Elige otra.");
  const time = { now: draft.now, scheduledFor: addTime(draft.now, aheadMs) };
  const closed = describeClosedHours(readOrderingHours(settings), time);
  if (closed) throw refuse(closed);
}

function countRequest({ draft, place }: Restaurant, call: FunctionCall): void {
  const limit = limitForNetwork(call, place, MOST_IN_HOUR);
  countAttempt(draft, `reservation/${toStoreKey(place)}/${call.callerNetwork}`, limit, REQUEST_LIMIT);
}

/**
 * Notifies the staff without saying who comes: each device of the restaurant reads the signal, but not everybody may
 * know.
 */
function tellStaff(restaurant: Restaurant, guests: StoredGuests): void {
  // A corrected entry has a new id but keeps its first `createdAt`, so the notice takes
  // `updatedAt` as its time.
  const { id, serviceDate, serviceTime, partySize, updatedAt } = guests;
  const news = { kind: "reservation", place: `${serviceDate}T${serviceTime}`, detail: String(partySize) } as const;
  tellOfOrders(restaurant, "reservation", { news });
  notifyStaff(restaurant.draft, restaurant.place, {
    listeners: "restaurantOperation",
    eventType: "order_pending_attention",
    sourceModule: "orders",
    route: "/?open=orders",
    id,
    createdAt: updatedAt,
  });
}
