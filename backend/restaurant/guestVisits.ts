import { timingSafeEqual } from "node:crypto";
import { isValidDocumentId } from "../../src/core/rules/cloudValues";
import type { TableOrderItem } from "../../src/restaurant/guest/tableOrderItems";
import type { TableBillingMode } from "../../src/restaurant/guest/tableRequests";
import { toStoreKey } from "../accessRules";
import { addTime } from "../chance";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import type { Restaurant } from "./openRestaurant";
import { findAccountOfTable, ORDERS } from "./restaurantOrders";

/**
 * What the telephones of a table's guests know of each other. A visit begins with the first scan of the table's code. It is over once
 * what was ordered there is paid, or when nobody orders anything, and in any case after a while. The next guests begin another one, in
 * which no telephone of the last ones counts.
 *
 * All that is chosen until somebody sends it is one round:
 *
 *   choosing ──finalize──► ready ──create──► sent, with all others that are ready
 *       ▲                    │
 *       └──────withdraw──────┘
 *
 * No client reads this. Its rows go with their store.
 */
export interface TableVisit {
  id: string;
  /** Of the store, to find its visits by. */
  storeKey: string;
  tableId: string;
  openedAt: string;
  /** Of what was ordered there since, also by a waiter. Empty at first. */
  accountId: string;
  roundId: string;
  guests: VisitGuest[];
  sent: SentRound[];
}

interface VisitGuest {
  /** As their telephone calls itself. It tells nobody else. */
  id: string;
  /** Of the code that they scanned: guests who move to another table have it still. */
  tableCode: string;
  /** When they last asked for anything. */
  heardAt: string;
  /** In which they take part. Empty once they have left. */
  roundId: string;
  choice: GuestChoice | null;
}

export interface GuestChoice {
  /** The same for a choice that is sent again, as its answer was lost. */
  key: string;
  roundId: string;
  billingMode: TableBillingMode;
  guestName: string;
  items: TableOrderItem[];
}

interface SentRound {
  roundId: string;
  orderId: string;
  orderNumber: string;
  guestCount: number;
}

export const VISIT_TABLE = "restaurant-visits";

const MINUTE_MS = 60_000;
/** A long lunch. Whoever stays longer scans the code again, and the table's account goes on. */
const LONGEST_VISIT_MS = 8 * 60 * MINUTE_MS;
/**
 * Whoever looked at the menu and was silent for so long before anything was ordered there has left. What somebody chose so long ago
 * and nobody sent is forgotten: they may have told their waiter.
 */
const FORGOTTEN_MS = 30 * MINUTE_MS;
/** Nobody waits any longer for a telephone that lies in a pocket. */
const SILENT_MS = 10 * MINUTE_MS;
const MOST_GUESTS = 60;

const toKey = ({ place }: Restaurant, visitId: string) => `${toStoreKey(place)}/${visitId}`;

const endVisit = (restaurant: Restaurant, { id }: TableVisit) =>
  restaurant.draft.delete(VISIT_TABLE, toKey(restaurant, id));

export function keepVisit(restaurant: Restaurant, visit: TableVisit): void {
  const accountId = visit.accountId || findAccountOfTable(restaurant, visit.tableId);
  const life = { until: addTime(visit.openedAt, LONGEST_VISIT_MS) };
  restaurant.draft.set(VISIT_TABLE, toKey(restaurant, visit.id), { ...visit, accountId }, life);
}

const findVisits = ({ draft, place }: Restaurant, wanted: { tableId?: string }): TableVisit[] =>
  draft.find<TableVisit>(VISIT_TABLE, { storeKey: toStoreKey(place), ...wanted }).map(([, visit]) => visit);

/** The one that goes on there. */
const findPresentVisit = (restaurant: Restaurant, tableId: string): TableVisit | undefined =>
  findVisits(restaurant, { tableId }).find((visit) => !isOver(restaurant, visit));

function isOver(restaurant: Restaurant, visit: TableVisit): boolean {
  const { account, draft } = restaurant;
  const accountId = findAccountOfTable(restaurant, visit.tableId);
  if (visit.accountId) return visit.accountId !== accountId;
  // An account has the id of its first order.
  const begunAt = (accountId && readText(account.get(ORDERS, accountId) ?? {}, "createdAt")) || draft.now;
  return visit.guests.every(({ heardAt }) => addTime(heardAt, FORGOTTEN_MS) < begunAt);
}

/** The table's present visit, or a new one, with this guest in it. */
export function joinVisit(
  restaurant: Restaurant,
  { guestId, tableId, tableCode }: { guestId: string; tableId: string; tableCode: string },
): TableVisit {
  const { draft, place } = restaurant;
  const present = findPresentVisit(restaurant, tableId);
  if (!present) for (const earlier of findVisits(restaurant, { tableId })) endVisit(restaurant, earlier);
  const visit: TableVisit = present ?? {
    id: draft.newId(),
    storeKey: toStoreKey(place),
    tableId,
    openedAt: draft.now,
    accountId: "",
    roundId: draft.newId(),
    guests: [],
    sent: [],
  };
  const known = visit.guests.find(({ id }) => id === guestId);
  const guest = { id: guestId, tableCode, heardAt: draft.now, roundId: visit.roundId, choice: known?.choice ?? null };
  const others = visit.guests.filter((other) => other !== known);
  const room = others.length < MOST_GUESTS ? others : others.filter((other) => countsInRound(restaurant, visit, other));
  if (room.length >= MOST_GUESTS) {
    throw new ServiceError("RESOURCE_EXHAUSTED", "Hay demasiados teléfonos en esta mesa. Pide al mesero que te ayude.");
  }
  const joined = { ...visit, guests: [...room, guest] };
  keepVisit(restaurant, joined);
  return joined;
}

/** Guests who sit down at another table go on there, by the code that they scanned. Called before their orders move. */
export function moveVisit(restaurant: Restaurant, fromTableId: string, tableId: string): void {
  const visit = findPresentVisit(restaurant, fromTableId);
  for (const earlier of findVisits(restaurant, { tableId })) endVisit(restaurant, earlier);
  if (!visit) return;
  keepVisit(restaurant, { ...visit, tableId, accountId: findAccountOfTable(restaurant, fromTableId) });
}

/** Nobody waits for them, and what they had ready isn't sent. They scan the table's code to take part again. */
export function leaveVisit(visit: TableVisit, guest: VisitGuest): VisitGuest {
  const isSent = visit.sent.some(({ roundId }) => roundId === guest.choice?.roundId);
  return { ...guest, roundId: "", choice: isSent ? guest.choice : null };
}

/** Whoever came by a table's code leaves with it, wherever they sit by now: somebody may have copied it. */
export function dismissGuests(restaurant: Restaurant, tableCode: string): void {
  for (const visit of findVisits(restaurant, {})) {
    if (isOver(restaurant, visit)) {
      endVisit(restaurant, visit);
      continue;
    }
    const guests = visit.guests.map((guest) => (guest.tableCode === tableCode ? leaveVisit(visit, guest) : guest));
    keepVisit(restaurant, { ...visit, guests });
  }
}

/** A visit with one of its guests, who has shown its key. */
export interface GuestAtTable {
  visit: TableVisit;
  guest: VisitGuest;
}

/**
 * What a guest's telephone shows from its scan on. It is the same for each scan of a visit, so that a second page of the same
 * telephone doesn't end the first one, and opens nothing once the visit is over.
 */
export function writeVisitKey(call: FunctionCall, { storeKey, id }: TableVisit, guestId: string): string {
  return `${id}.${call.secrets.mark(`visit ${storeKey} ${id} ${guestId}`)}`;
}

/** Undefined for a key of another visit, table or guest, and for one of yesterday. */
export function findGuest(
  restaurant: Restaurant,
  call: FunctionCall,
  shown: { guestId: string; key: string },
): GuestAtTable | undefined {
  const [visitId = ""] = shown.key.split(".");
  if (!isValidDocumentId(visitId)) return undefined;
  const visit = restaurant.draft.get<TableVisit>(VISIT_TABLE, toKey(restaurant, visitId));
  const guest = visit?.guests.find(({ id }) => id === shown.guestId);
  if (!visit || !guest?.roundId) return undefined;
  const isKey = isSameSecret(shown.key, writeVisitKey(call, visit, guest.id));
  return isKey && !isOver(restaurant, visit) ? hearGuest(restaurant, { visit, guest }) : undefined;
}

function hearGuest({ draft }: Restaurant, { visit, guest }: GuestAtTable, changes: GuestChanges = {}): GuestAtTable {
  const changed = { ...guest, ...changes, heardAt: draft.now };
  const guests = visit.guests.map((other) => (other.id === guest.id ? changed : other));
  return { visit: { ...visit, guests }, guest: changed };
}

export function isSameSecret(shown: string, kept: string): boolean {
  const [one, other] = [Buffer.from(shown), Buffer.from(kept)];
  return kept !== "" && one.length === other.length && timingSafeEqual(one, other);
}

type GuestChanges = Partial<Pick<VisitGuest, "roundId" | "choice">>;

/** Keeps what has changed about a guest, who was heard by that. */
export function changeGuest(restaurant: Restaurant, found: GuestAtTable, changes?: GuestChanges): GuestAtTable {
  const changed = hearGuest(restaurant, found, changes);
  keepVisit(restaurant, changed.visit);
  return changed;
}

const isHeardWithin = ({ draft }: Restaurant, { heardAt }: VisitGuest, milliseconds: number): boolean =>
  heardAt > addTime(draft.now, -milliseconds);

/** What they have chosen waits to be sent. */
export const isReady = (restaurant: Restaurant, { roundId }: Pick<TableVisit, "roundId">, guest: VisitGuest): boolean =>
  guest.choice?.roundId === roundId && isHeardWithin(restaurant, guest, FORGOTTEN_MS);

/** Whoever has chosen counts while the others take their time. */
const countsInRound = (restaurant: Restaurant, visit: TableVisit, guest: VisitGuest): boolean =>
  isReady(restaurant, visit, guest) || (guest.roundId === visit.roundId && isHeardWithin(restaurant, guest, SILENT_MS));

export function countGuests(restaurant: Restaurant, visit: TableVisit): { joinedCount: number; readyCount: number } {
  return {
    joinedCount: visit.guests.filter((guest) => countsInRound(restaurant, visit, guest)).length,
    readyCount: visit.guests.filter((guest) => isReady(restaurant, visit, guest)).length,
  };
}

/** How far the guests of each table are, by the accounts that are open: whoever has paid chooses nothing any more. */
export function countGuestsByTable(restaurant: Restaurant, openAccounts: ReadonlySet<unknown>) {
  const visits = findVisits(restaurant, {}).filter(({ accountId }) => !accountId || openAccounts.has(accountId));
  return new Map(visits.map((visit) => [visit.tableId, countGuests(restaurant, visit)]));
}
