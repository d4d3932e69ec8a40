import { createDateStyle } from "../../src/core/rules/dateTexts";
import { mayTakeTableOrders } from "../../src/core/rules/permissions";
import { numberWithin } from "../../src/core/rules/rounding";
import { sanitizeMultilineText } from "../../src/core/rules/text";
import { readWallClock } from "../../src/core/rules/wallClock";
import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import { normalizeTicketItems, type TicketItem } from "../../src/restaurant/tables/ticketItems";
import { addTime } from "../chance";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { changeRefused, PlainDocuments } from "../plainDocuments";
import { priceDishes } from "./dishPrices";
import { isSeated, LONGEST_SITTING_MS, notSeated } from "./guests/seating";
import { wasGivenToGuests } from "./guests/storedGuests";
import { noteAccount } from "./guestVisits";
import type { Restaurant, StaffAtWork } from "./openRestaurant";
import {
  addRestaurantOrder,
  findAccountEnd,
  findAccountOfTable,
  listOpenOrders,
  listPresentOrders,
  ORDERS,
  type OrderedLine,
} from "./restaurantOrders";
import { describePlace, findTable, TABLE_COLLECTION } from "./tables";

const readGuestCount = numberWithin(1, 100, 1);

/**
 * Sends what a waiter has written down to the kitchen. A table that has ordered before gets another order. So the
 * kitchen doesn't see its earlier dishes again, and two waiters can serve it at the same time.
 */
export function sendTableOrder(staff: StaffAtWork, call: FunctionCall, request: PlainRecord): PlainRecord {
  if (!mayTakeTableOrders(staff.profile)) throw changeRefused();
  const { ownerUid, storeId } = staff.place;
  const key = readText(request, "idempotencyKey");
  let isRepeated = true;
  const answer = call.once(ownerUid, key && `${storeId}/${key}`, () => {
    isRepeated = false;
    return addTableOrder(staff, request);
  });
  return { ...answer, idempotent: isRepeated };
}

function addTableOrder(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const takenAt = readTakenAt(staff, request);
  const table = findServedTable(staff, request, takenAt);
  if (!table) throw refuse("Esta mesa ya no existe. Actualiza las mesas.");
  if (!table.active) throw refuse(`${table.label} está pausada.`);
  const items = normalizeTicketItems(request.items);
  if (items.length === 0) throw refuse("Agrega al menos un plato o bebida antes de enviar la comanda.");
  const { profile } = staff;
  seatGuests(staff, table, { guestCount: readGuestCount(request.guestCount), waiter: profile });
  const { id, orderNumber, restaurantAccountId, total } = addRestaurantOrder(staff, {
    lines: describeLines(staff, items, takenAt),
    details: {
      restaurantSource: "table",
      ...describePlace(table),
      orderNote: [describeDelay(staff, takenAt), sanitizeMultilineText(request.orderNote, 500)]
        .filter(Boolean)
        .join("\n"),
      profileId: profile.id,
      profileNameSnapshot: profile.name,
    },
  });
  noteAccount(staff, table.id);
  return {
    orderId: id,
    orderNumber,
    accountId: restaurantAccountId,
    total,
    queuedInRound: false,
    readyCount: 0,
    joinedCount: 0,
  };
}

/**
 * Returns when the waiter took the order: a phone without a network sends it later. Older versions don't say it, and a
 * clock can be ahead.
 */
function readTakenAt({ draft }: StaffAtWork, request: PlainRecord): string {
  const time = Date.parse(readText(request, "takenAt"));
  return time < Date.parse(draft.now) ? new Date(time).toISOString() : draft.now;
}

/** Until then an order is as good as new. */
const LATE_MS = 10 * 60_000;
const clockStyle = createDateStyle({ timeStyle: "short", timeZone: "UTC" });

/** The kitchen may have been told in person while there was no network, and would cook it all again. */
function describeDelay({ draft, settings }: StaffAtWork, takenAt: string): string {
  if (takenAt >= addTime(draft.now, -LATE_MS)) return "";
  const time = clockStyle.format(readWallClock(new Date(takenAt), settings.timeZone));
  return `Se tomó a las ${time} y llegó tarde. Pregunta si ya se preparó.`;
}

/** So long after an order was taken at a free table, nobody else sits there. Later on, others may. */
const SAME_GUESTS_MS = 60 * 60_000;
/** How many of the last paid orders are searched for those of others at the same table. */
const MOST_PAID = 200;

/**
 * Finds the table where the guests sit for whom an order was taken. Since then they may have moved. If they have paid
 * and left, nobody else gets their dishes.
 */
function findServedTable(staff: StaffAtWork, request: PlainRecord, takenAt: string): TableRecord | undefined {
  const table = findTable(staff.draft, staff.place, readText(request, "tableId"));
  const { accountId } = request;
  // An older version doesn't say which account its waiter saw.
  if (typeof accountId !== "string") return table;
  if (accountId) {
    if (findAccountOfTable(staff, table?.id) === accountId) return table;
    const [order] = listPresentOrders(staff, { restaurantAccountId: accountId });
    if (order) return findTable(staff.draft, staff.place, readText(order, "tableId"));
    // Whoever orders after the account was closed begins another one, even if the waiter didn't know.
    if (takenAt <= findAccountEnd(staff, accountId)) throw refuse("Esa cuenta ya se cerró.");
  }
  const isLate = takenAt < addTime(staff.draft.now, -SAME_GUESTS_MS);
  if (isLate && table && haveGuestsLeft(staff, table, takenAt)) throw refuse("Se tomó hace más de una hora.");
  return table;
}

/**
 * Returns true if the guests who sat at a table at that moment have left it, as far as the cloud can know: somebody who
 * ordered there later has paid, another group was led there, or nobody sits that long.
 */
function haveGuestsLeft(staff: StaffAtWork, { id: tableId }: TableRecord, since: string): boolean {
  const { account, place, draft } = staff;
  if (since < addTime(draft.now, -LONGEST_SITTING_MS)) return true;
  const closed = { storeId: place.storeId, restaurantStatus: "closed" };
  const paid = account.findPage(ORDERS, closed, { newestBy: "updatedAt", limit: MOST_PAID }).map(([, order]) => order);
  // Among so many, the one from this table may be missing.
  if (paid.length === MOST_PAID && readText(paid.at(-1) ?? {}, "updatedAt") > since) return true;
  // Open ones can be theirs, too: nobody marked them as served, or their payment was taken back.
  const ordered = [...paid, ...listOpenOrders(staff, { tableId })];
  const later = ordered.filter((order) => order.tableId === tableId && readText(order, "createdAt") > since);
  // Guests may have paid some of their dishes before the others came.
  const presentId = findAccountOfTable(staff, tableId);
  return (
    later.some(({ restaurantAccountId }) => restaurantAccountId !== presentId) ||
    wasGivenToGuests(staff, tableId, since)
  );
}

/**
 * Records who sits at a table and who serves it. Whoever takes a free table's first order serves it. If the guests sent
 * that order themselves, nobody does yet. More people may join those who sit there.
 */
export function seatGuests(
  restaurant: Restaurant,
  table: TableRecord,
  { guestCount, waiter = { id: "", name: "" } }: { guestCount: number; waiter?: { id: string; name: string } },
): void {
  const { draft } = restaurant;
  const isOpen = findAccountOfTable(restaurant, table.id) !== "";
  // Phones only tell the least number of guests, since not everybody who was led there is using one. A waiter has
  // counted them.
  const areMore = isOpen || (isSeated(restaurant, table) && !waiter.id);
  new PlainDocuments(draft, "").update(TABLE_COLLECTION, table.id, {
    ...(!isOpen && { assignedProfileId: waiter.id, assignedProfileName: waiter.name }),
    declaredGuestCount: areMore ? Math.max(table.declaredGuestCount, guestCount) : guestCount,
    ...notSeated,
    updatedAt: draft.now,
  });
}

const describeLines = (staff: StaffAtWork, items: readonly TicketItem[], chosenAt: string): OrderedLine[] =>
  priceDishes(staff, items, { isByStaff: true, chosenAt }).map((line, position) => ({
    ...line,
    notes: items[position]?.note,
    seatLabel: items[position]?.seatLabel,
  }));
