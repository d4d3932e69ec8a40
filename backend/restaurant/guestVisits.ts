import { timingSafeEqual } from "node:crypto";
import { isValidDocumentId } from "../../src/core/rules/cloudValues";
import type { TableOrderItem } from "../../src/restaurant/guest/tableOrderItems";
import type { TableBillingMode } from "../../src/restaurant/guest/tableRequests";
import { addTime } from "../chance";
import type { Draft } from "../draft";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { toStoreKey } from "../storePlace";
import type { Restaurant } from "./openRestaurant";
import { findAccountOfTable, ORDERS } from "./restaurantOrders";

/**
 * A visit of guests to a table, with what their phones know of each other. It begins with the first scan of the table's
 * code. It is over once what was ordered there is paid, when nobody orders anything, and in any case after some hours.
 * The next guests begin another visit, in which no phone of the last ones counts.
 *
 * Everything that is chosen until somebody sends it is one round:
 *
 *   choosing ──finalize──► ready ──create──► sent, with all others that are ready
 *       ▲                    │
 *       └──────withdraw──────┘
 *
 * No client reads visits. Their rows are deleted with their store.
 */
export interface TableVisit {
  id: string;
  /** The key of the store, by which its visits are found. */
  storeKey: string;
  tableId: string;
  openedAt: string;
  /** The account of what was ordered during the visit, also through a waiter. Empty at first. */
  accountId: string;
  roundId: string;
  guests: VisitGuest[];
  sent: SentRound[];
}

interface VisitGuest {
  /** The id that the guest's phone gives itself. No other phone learns it. */
  id: string;
  /** The code that the guest scanned. It stays the same when they move to another table. */
  tableCode: string;
  /** When the phone last asked for anything. */
  heardAt: string;
  /** The round in which the guest takes part. Empty once they have left. */
  roundId: string;
  /** The round that the guest joined last. They may have left it since. */
  joinedRoundId: string;
  /** The time since which the others in that round wait for the guest's choice. */
  awaitedSince: string;
  choice: GuestChoice | null;
  /** The name on the guest's own check, also while they choose their next dishes. Empty until they ask for one. */
  checkName: string;
}

export interface GuestChoice {
  /** A key that stays the same when a choice is sent again because its answer was lost. */
  key: string;
  roundId: string;
  /** When the guest finished it. It costs what it did then, and waits for the others since. */
  readyAt: string;
  billingMode: TableBillingMode;
  guestName: string;
  items: TableOrderItem[];
  /** What one of each dish cost then. Missing in choices of an older version. */
  prices?: number[];
}

interface SentRound {
  roundId: string;
  orderId: string;
  orderNumber: string;
  guestCount: number;
}

export const VISIT_TABLE = "restaurant-visits";

const MINUTE_MS = 60_000;
/** Long enough for a long lunch. Whoever stays longer scans the code again, and the table's account continues. */
export const LONGEST_VISIT_MS = 8 * 60 * MINUTE_MS;
/**
 * A guest who looked at the menu and was then silent for so long before anything was ordered has left. A choice that is
 * so old and was never sent is forgotten: its guest may have told the waiter.
 */
const FORGOTTEN_MS = 30 * MINUTE_MS;
/**
 * How long the others wait for a guest's choice. Nothing else that the phone asks for prolongs this: it may belong to
 * somebody who once scanned the table's code, and is at home by now.
 */
const LONGEST_WAIT_MS = 10 * MINUTE_MS;
/**
 * How long a choice waits for the others, however many of them come, or choose again. Whoever has the table's code can
 * come as another guest every few minutes.
 */
const LONGEST_ROUND_MS = 2 * LONGEST_WAIT_MS;
const MOST_GUESTS = 60;

const toKey = ({ place }: Restaurant, visitId: string) => `${toStoreKey(place)}/${visitId}`;

const endVisit = (restaurant: Restaurant, { id }: TableVisit) =>
  restaurant.draft.delete(VISIT_TABLE, toKey(restaurant, id));

export function keepVisit(restaurant: Restaurant, visit: TableVisit): void {
  const accountId = visit.accountId || findAccountOfTable(restaurant, visit.tableId);
  const life = { until: addTime(visit.openedAt, LONGEST_VISIT_MS) };
  restaurant.draft.set(VISIT_TABLE, toKey(restaurant, visit.id), { ...visit, accountId }, life);
}

const findVisits = ({ draft, place }: Restaurant, wanted: { tableId?: string; accountId?: string }): TableVisit[] =>
  draft.find<TableVisit>(VISIT_TABLE, { storeKey: toStoreKey(place), ...wanted }).map(([, visit]) => visit);

/** Finds the visit that is still going on at a table. */
const findPresentVisit = (restaurant: Restaurant, tableId: string): TableVisit | undefined =>
  findVisits(restaurant, { tableId }).find((visit) => !isOver(restaurant, visit));

function isOver(restaurant: Restaurant, visit: TableVisit): boolean {
  const { account, draft } = restaurant;
  const accountId = findAccountOfTable(restaurant, visit.tableId);
  if (visit.accountId) return visit.accountId !== accountId;
  // An account has the id of its first order, whose time is the account's beginning.
  const begunAt = (accountId && readText(account.get(ORDERS, accountId) ?? {}, "createdAt")) || draft.now;
  return visit.guests.every(({ heardAt }) => addTime(heardAt, FORGOTTEN_MS) < begunAt);
}

/**
 * Notes on a table's visit which account its guests have begun with a waiter. Otherwise their phones would still count
 * there once they have paid.
 */
export function noteAccount(restaurant: Restaurant, tableId: string): void {
  const visit = findPresentVisit(restaurant, tableId);
  if (visit && !visit.accountId) keepVisit(restaurant, visit);
}

/** Ends what guests had begun to choose who have left without ordering. The next ones don't wait for their phones. */
export function endUnorderedVisit(restaurant: Restaurant, tableId: string): void {
  if (findAccountOfTable(restaurant, tableId)) return;
  for (const visit of findVisits(restaurant, { tableId })) endVisit(restaurant, visit);
}

/** Lists the visits at other tables whose guests share this visit's account, since somebody has joined the tables. */
export function listJoinedVisits(restaurant: Restaurant, { id, tableId }: TableVisit): TableVisit[] {
  const accountId = findAccountOfTable(restaurant, tableId);
  if (!accountId) return [];
  return findVisits(restaurant, { accountId }).filter((other) => other.id !== id && !isOver(restaurant, other));
}

/** Returns true if a guest already has a place in the table's present visit. */
export const hasJoinedVisit = (restaurant: Restaurant, tableId: string, guestId: string): boolean =>
  findPresentVisit(restaurant, tableId)?.guests.some(({ id }) => id === guestId) === true;

/** Returns the table's present visit, or a new one, with this guest in it. */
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
  const newcomer = { id: guestId, joinedRoundId: "", awaitedSince: "", choice: null, checkName: "" };
  const known = visit.guests.find(({ id }) => id === guestId) ?? newcomer;
  const guest = noteRound(draft, { ...known, tableCode, heardAt: draft.now, roundId: visit.roundId });
  const others = visit.guests.filter(({ id }) => id !== guestId);
  const room = others.length < MOST_GUESTS ? others : others.filter((other) => countsInRound(restaurant, visit, other));
  if (room.length >= MOST_GUESTS) {
    throw new ServiceError("RESOURCE_EXHAUSTED", "Hay demasiados teléfonos en esta mesa. Pide al mesero que te ayude.");
  }
  const joined = { ...visit, guests: [...room, guest] };
  keepVisit(restaurant, joined);
  return joined;
}

/**
 * Moves a visit to another table. Its guests continue there with the code that they scanned, unless others who share
 * their account use their phones there already. Must be called before their orders move.
 */
export function moveVisit(restaurant: Restaurant, fromTableId: string, tableId: string): void {
  const accountId = findAccountOfTable(restaurant, fromTableId);
  const visit = findPresentVisit(restaurant, fromTableId);
  if (accountId && findPresentVisit(restaurant, tableId)?.accountId === accountId) {
    if (visit) endVisit(restaurant, visit);
    return;
  }
  for (const earlier of findVisits(restaurant, { tableId })) endVisit(restaurant, earlier);
  if (!visit) return;
  keepVisit(restaurant, { ...visit, tableId, accountId });
}

/**
 * Takes a guest out of the round. Nobody waits for them, and what they had ready isn't sent. They can scan the table's
 * code to take part again.
 */
export function leaveVisit(visit: TableVisit, guest: VisitGuest): VisitGuest {
  const isSent = visit.sent.some(({ roundId }) => roundId === guest.choice?.roundId);
  return { ...guest, roundId: "", choice: isSent ? guest.choice : null };
}

/** Removes everybody who came by a table's code, wherever they sit by now, since somebody may have copied the code. */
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

/** A visit, and one of its guests who has shown its key. */
export interface GuestAtTable {
  visit: TableVisit;
  guest: VisitGuest;
}

/**
 * Returns the key that a guest's phone shows after the scan. It is the same for each scan during a visit, so that a
 * second page on the same phone doesn't end the first one. It opens nothing once the visit is over.
 */
export function writeVisitKey(call: FunctionCall, { storeKey, id }: TableVisit, guestId: string): string {
  return `${id}.${call.secrets.mark(`visit ${storeKey} ${id} ${guestId}`)}`;
}

/** Returns undefined for a key of another visit, table or guest, and for one of a visit that is over. */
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

/** Notes when a guest joins a round. Joining it again doesn't make the others wait any longer. */
const noteRound = ({ now }: Draft, guest: VisitGuest): VisitGuest =>
  guest.roundId === "" || guest.roundId === guest.joinedRoundId
    ? guest
    : { ...guest, joinedRoundId: guest.roundId, awaitedSince: now };

function hearGuest({ draft }: Restaurant, { visit, guest }: GuestAtTable, changes: GuestChanges = {}): GuestAtTable {
  const changed = noteRound(draft, { ...guest, ...changes, heardAt: draft.now });
  const guests = visit.guests.map((other) => (other.id === guest.id ? changed : other));
  return { visit: { ...visit, guests }, guest: changed };
}

export function isSameSecret(shown: string, kept: string): boolean {
  const [one, other] = [Buffer.from(shown), Buffer.from(kept)];
  return kept !== "" && one.length === other.length && timingSafeEqual(one, other);
}

type GuestChanges = Partial<Pick<VisitGuest, "roundId" | "choice" | "awaitedSince" | "checkName">>;

/** Saves changes to a guest, and that their phone was heard from. */
export function changeGuest(restaurant: Restaurant, found: GuestAtTable, changes?: GuestChanges): GuestAtTable {
  const changed = hearGuest(restaurant, found, changes);
  keepVisit(restaurant, changed.visit);
  return changed;
}

const isWithin = ({ draft }: Restaurant, moment: string, milliseconds: number): boolean =>
  moment > addTime(draft.now, -milliseconds);

/** Returns true while a guest's choice waits to be sent. */
export const isReady = (restaurant: Restaurant, { roundId }: Pick<TableVisit, "roundId">, guest: VisitGuest): boolean =>
  guest.choice?.roundId === roundId && isWithin(restaurant, guest.heardAt, FORGOTTEN_MS);

/** Returns true once somebody has waited so long with their choice that the round waits for nobody else. */
const isOverdue = (restaurant: Restaurant, visit: TableVisit): boolean =>
  visit.guests.some(
    (guest) =>
      isReady(restaurant, visit, guest) && !isWithin(restaurant, guest.choice?.readyAt ?? "", LONGEST_ROUND_MS),
  );

/**
 * Returns true if a guest counts in the present round. Those who have chosen still count while the others take their
 * time.
 */
const countsInRound = (restaurant: Restaurant, visit: TableVisit, guest: VisitGuest): boolean =>
  isReady(restaurant, visit, guest) ||
  (guest.roundId === visit.roundId &&
    isWithin(restaurant, guest.awaitedSince, LONGEST_WAIT_MS) &&
    !isOverdue(restaurant, visit));

export function countGuests(restaurant: Restaurant, visit: TableVisit): { joinedCount: number; readyCount: number } {
  return {
    joinedCount: visit.guests.filter((guest) => countsInRound(restaurant, visit, guest)).length,
    readyCount: visit.guests.filter((guest) => isReady(restaurant, visit, guest)).length,
  };
}

/**
 * Counts the guests of each table, and how many of them have chosen. Those whose account isn't open any more have paid,
 * and choose nothing more.
 */
export function countGuestsByTable(restaurant: Restaurant, openAccounts: ReadonlySet<unknown>) {
  const visits = findVisits(restaurant, {}).filter(({ accountId }) => !accountId || openAccounts.has(accountId));
  return new Map(visits.map((visit) => [visit.tableId, countGuests(restaurant, visit)]));
}
