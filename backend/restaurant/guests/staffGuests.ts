import {
  type GuestFlowEntry,
  type GuestFlowStatus,
  guestFlowStatusLabels,
  normalizeGuestFlowEntry,
} from "../../../src/restaurant/guest/guestFlow";
import { normalizeGuestFlowSettings } from "../../../src/restaurant/settings/guestFlowSettings";
import { refuse } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import type { StaffAtWork } from "../openRestaurant";
import { readPartySize, readReservedTime } from "./guestForm";
import { isOverbooked } from "./places";
import { freeTable } from "./seating";
import { changeGuests, keepForm, readFormId } from "./storedGuests";

/** Staff may also book far ahead, such as next year's wedding. */
const MOST_DAYS_AHEAD = 365;

/** Saves what somebody at the door or on the phone has written down. */
export function saveGuests(staff: StaffAtWork, request: PlainRecord): GuestFlowEntry {
  const entry = normalizeGuestFlowEntry(request);
  const { kind, guestDisplayName, guestPhone, quotedWaitMinutes, referenceCode, note } = entry;
  const isReservation = kind === "reservation";
  if (!guestDisplayName && !referenceCode) throw refuse("Escribe un nombre para identificar el grupo.");
  const time = isReservation ? readReservedTime(staff, request, MOST_DAYS_AHEAD) : { serviceDate: "", serviceTime: "" };
  const partySize = readPartySize(request);
  const wait = isReservation ? 0 : quotedWaitMinutes;
  const form = { kind, guestDisplayName, guestPhone, partySize, ...time, quotedWaitMinutes: wait, referenceCode, note };
  return normalizeGuestFlowEntry(keepForm(staff, readFormId(request, "staff"), form).guests);
}

/** Changes the status of guests. Also tells whoever confirms a reservation if its places are taken by now. */
export function moveGuestsOn(staff: StaffAtWork, request: PlainRecord) {
  const nextStatus = readText(request, "nextStatus");
  if (!Object.hasOwn(guestFlowStatusLabels, nextStatus) || nextStatus === "seated") {
    throw refuse("Elige una mesa para este grupo.");
  }
  const changed = changeGuests(staff, request, nextStatus as GuestFlowStatus, (guests) => {
    if (nextStatus === "completed") freeTable(staff, guests);
    return nextStatus === "notified" ? { notification: notifyGuests(staff) } : {};
  });
  return {
    entry: normalizeGuestFlowEntry(changed),
    isOverbooked: nextStatus === "confirmed" && isOverbooked(staff, changed),
  };
}

/**
 * Returns why guests at the door weren't notified on a device: none of them has given the restaurant a phone that takes
 * messages, and no pager is connected. Null if the restaurant wants its staff to tell them in person.
 */
function notifyGuests({ settings }: StaffAtWork): GuestFlowEntry["notification"] {
  const { mode } = normalizeGuestFlowSettings(settings.guestFlow).readyNotifier;
  if (mode === "manual") return null;
  return { adapter: mode, status: mode === "mobile_push" ? "no_device" : "pending_provider" };
}
