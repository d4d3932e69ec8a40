import { hasSameContent } from "../../../src/core/rules/fingerprint";
import { readWallClock } from "../../../src/core/rules/wallClock";
import {
  type GuestFlowEntry,
  type GuestFlowStatus,
  type GuestForm,
  getGuestFlowNextStatuses,
  normalizeGuestFlowEntry,
} from "../../../src/restaurant/guest/guestFlow";
import { normalizeGuestFlowSettings } from "../../../src/restaurant/settings/guestFlowSettings";
import { addTime } from "../../chance";
import { refuse, ServiceError } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readNumber, readText } from "../../plainData";
import { toStoreKey } from "../../storePlace";
import type { Restaurant } from "../openRestaurant";
import { tellDoor } from "../restaurantOrders";

/**
 * The table of guests who have reserved, and of those who wait at the door. No client reads its rows: devices ask a
 * function for names and phone numbers. An id begins with the time at which the guests are expected, so that a page can
 * begin with any day.
 */
export const GUEST_TABLE = "restaurant-guests";

export interface StoredGuests extends GuestFlowEntry {
  /** The key of the store, by which its guests are found. */
  storeKey: string;
  /** The id of the form that was filled in. */
  formId: string;
  /**
   * The ids of the actions that were carried out for these guests. A device whose answer was lost asks for the same one
   * again.
   */
  actionIds: string[];
  /** When the guests sat down. Empty before. */
  seatedAt: string;
  /** The network for which a diner's request counts until the restaurant answers it. Empty for all other guests. */
  network: string;
  /** How many places a diner's request holds until then. Other guests, and those of older rows, hold all of theirs. */
  placesUnanswered?: number;
  /** The version of the privacy consent that guests gave who reserved by themselves. */
  consentVersion: string;
  consentedAt: string;
}

const DAY_MS = 24 * 60 * 60_000;
/** How long guests are kept. Nobody needs their names and phone numbers after that. */
const KEPT_DAYS = 30;
/** How many days back the list goes, to show who didn't come and who is still marked as seated. */
const SHOWN_DAYS_BEFORE = 2;
const MOST_SHOWN = 200;
const MOST_UNANSWERED = 60;
const MOST_COUNTED = 20;
const MOST_AT_TABLE = 100;

const toKey = ({ place }: Restaurant, id: string) => `${toStoreKey(place)}/${id}`;

/** Returns a moment as "2026-03-05T19:30", by the restaurant's own clock. */
export const readLocalMinute = ({ draft, settings }: Restaurant, moment = draft.now): string =>
  readWallClock(new Date(moment), settings.timeZone).toISOString().slice(0, 16);

export const findGuests = (restaurant: Restaurant, wanted: Partial<Record<keyof StoredGuests, string>>) =>
  restaurant.draft
    .find<StoredGuests>(GUEST_TABLE, { ...wanted, storeKey: toStoreKey(restaurant.place) })
    .map(([, guests]) => guests);

interface GuestPage {
  from?: string;
  limit: number;
  status?: string;
  assignedTableId?: string;
}

/** Lists guests in the order in which they are expected. */
function findFrom(
  restaurant: Restaurant,
  { from = restaurant.draft.now, limit, ...fields }: GuestPage,
): StoredGuests[] {
  const wanted = { storeKey: toStoreKey(restaurant.place), ...fields };
  const after = { key: toKey(restaurant, readLocalMinute(restaurant, from).slice(0, 10)) };
  return restaurant.draft.findPage<StoredGuests>(GUEST_TABLE, wanted, { after, limit }).map(([, guests]) => guests);
}

/** Returns true if a group was led to the table after this moment. */
export function wasGivenToGuests(restaurant: Restaurant, assignedTableId: string, since: string): boolean {
  // A group that came later may have been expected before midnight.
  const guests = findFrom(restaurant, { from: addTime(since, -DAY_MS), assignedTableId, limit: MOST_AT_TABLE });
  return guests.some(({ seatedAt }) => seatedAt > since);
}

/**
 * Lists the guests from the last days on. If there are too many, the list has those who come first and those who still
 * wait for an answer.
 */
export function listGuests(restaurant: Restaurant): { entries: GuestFlowEntry[]; hasMore: boolean } {
  const from = addTime(restaurant.draft.now, -SHOWN_DAYS_BEFORE * DAY_MS);
  const next = findFrom(restaurant, { from, limit: MOST_SHOWN + 1 });
  const entries = next.slice(0, MOST_SHOWN).map(normalizeGuestFlowEntry);
  if (next.length === entries.length) return { entries, hasMore: false };
  const known = new Set(entries.map(({ id }) => id));
  const unanswered = findFrom(restaurant, { status: "booked", limit: MOST_UNANSWERED }).map(normalizeGuestFlowEntry);
  return { entries: [...entries, ...unanswered.filter(({ id }) => !known.has(id))], hasMore: true };
}

/** Counts the reservations from today on that nobody has answered yet. */
export function countUnanswered(restaurant: Restaurant): number {
  if (!normalizeGuestFlowSettings(restaurant.settings.guestFlow).enabled) return 0;
  return findFrom(restaurant, { status: "booked", limit: MOST_COUNTED }).length;
}

export function keepGuests(restaurant: Restaurant, guests: StoredGuests): StoredGuests {
  const until = addTime(`${guests.id.slice(0, 10)}T00:00:00.000Z`, (KEPT_DAYS + 1) * DAY_MS);
  restaurant.draft.set(GUEST_TABLE, toKey(restaurant, guests.id), guests, { until });
  tellDoor(restaurant);
  return guests;
}

/** Returns the id of the form that a device has sent. Diners' and staff's ids can't be mistaken for each other. */
export function readFormId(request: PlainRecord, author: "staff" | "diner"): string {
  const actionId = readText(request, "actionId");
  if (!actionId) throw new ServiceError("INVALID_ARGUMENT", "Falta la clave de la operación.");
  return `${author}/${actionId}`;
}

type FormDetails = Partial<Pick<StoredGuests, "consentVersion" | "consentedAt" | "network" | "placesUnanswered">>;

/**
 * Saves a form as one entry, however often it is sent. If it was corrected before it was sent again, the corrected
 * entry replaces the first one and has to be confirmed again. `addDetails` may refuse an entry. It isn't called for one
 * that is saved already.
 */
export function keepForm(
  restaurant: Restaurant,
  formId: string,
  form: GuestForm,
  addDetails: () => FormDetails = () => ({}),
): { guests: StoredGuests; isNew: boolean } {
  const { draft, place } = restaurant;
  const [known] = findGuests(restaurant, { formId });
  if (known && hasSameContent(form, pickForm(known, form))) return { guests: known, isNew: false };
  if (known && !getGuestFlowNextStatuses(known).includes("seated")) {
    throw refuse("Este registro ya se atendió. Cierra este formulario y crea uno nuevo.");
  }
  const details = addDetails();
  if (known) draft.delete(GUEST_TABLE, toKey(restaurant, known.id));
  const isWaiting = form.kind === "waitlist";
  const expectedAt = isWaiting ? readLocalMinute(restaurant) : `${form.serviceDate}T${form.serviceTime}`;
  const guests: StoredGuests = {
    ...normalizeGuestFlowEntry(form),
    createdAt: known?.createdAt ?? draft.now,
    id: `${expectedAt.replace(":", "")}-${draft.newId()}`,
    updatedAt: draft.now,
    revision: (known?.revision ?? 0) + 1,
    storeKey: toStoreKey(place),
    formId,
    actionIds: [],
    seatedAt: "",
    consentVersion: "",
    consentedAt: "",
    network: "",
    ...details,
  };
  return { guests: keepGuests(restaurant, guests), isNew: true };
}

const pickForm = (guests: StoredGuests, form: GuestForm) =>
  Object.fromEntries(Object.keys(form).map((name) => [name, guests[name as keyof GuestForm]]));

const changedElsewhere = () =>
  new ServiceError("ABORTED", "Alguien más cambió este registro. Revisa cómo quedó antes de continuar.");

/**
 * Changes the status of guests. This happens once, and only if nobody else has changed them since the device read them.
 */
export function changeGuests(
  restaurant: Restaurant,
  request: PlainRecord,
  next: GuestFlowStatus,
  decide: (guests: StoredGuests) => Partial<StoredGuests>,
): StoredGuests {
  const { draft } = restaurant;
  const [id, actionId] = [readText(request, "entryId"), readText(request, "actionId")];
  const known = id ? draft.get<StoredGuests>(GUEST_TABLE, toKey(restaurant, id)) : undefined;
  if (!known) throw new ServiceError("NOT_FOUND", "Este registro ya no existe.");
  if (actionId && known.actionIds.includes(actionId)) return known;
  if (readNumber(request, "expectedRevision") !== known.revision) throw changedElsewhere();
  if (!getGuestFlowNextStatuses(known).includes(next)) throw refuse("Este registro ya no admite ese paso.");
  return keepGuests(restaurant, {
    ...known,
    ...decide(known),
    network: "",
    status: next,
    revision: known.revision + 1,
    updatedAt: draft.now,
    actionIds: [...known.actionIds, actionId],
  });
}
