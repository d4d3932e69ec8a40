import { mayTakeTableOrders } from "../../src/core/rules/permissions";
import { numberWithin } from "../../src/core/rules/rounding";
import { sanitizeMultilineText } from "../../src/core/rules/text";
import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import { normalizeTicketItems, type TicketItem } from "../../src/restaurant/tables/ticketItems";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import { readText } from "../plainData";
import { changeRefused, PlainDocuments } from "../plainDocuments";
import { priceDishes } from "./dishPrices";
import { isSeated, notSeated } from "./guests/seating";
import type { Restaurant, StaffAtWork } from "./openRestaurant";
import { addRestaurantOrder, findAccountOfTable, type OrderedLine } from "./restaurantOrders";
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
  const table = findTable(staff.draft, staff.place, readText(request, "tableId"));
  if (!table) throw refuse("Esta mesa ya no existe. Actualiza las mesas.");
  if (!table.active) throw refuse(`${table.label} está pausada.`);
  const items = normalizeTicketItems(request.items);
  if (items.length === 0) throw refuse("Agrega al menos un plato o bebida antes de enviar la comanda.");
  const { profile } = staff;
  seatGuests(staff, table, { guestCount: readGuestCount(request.guestCount), waiter: profile });
  const { id, orderNumber } = addRestaurantOrder(staff, {
    lines: describeLines(staff, items),
    details: {
      restaurantSource: "table",
      ...describePlace(table),
      orderNote: sanitizeMultilineText(request.orderNote, 500),
      profileId: profile.id,
      profileNameSnapshot: profile.name,
    },
  });
  return { orderId: id, orderNumber, queuedInRound: false, readyCount: 0, joinedCount: 0 };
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

const describeLines = (staff: StaffAtWork, items: readonly TicketItem[]): OrderedLine[] =>
  priceDishes(staff, items, { isByStaff: true }).map((line, position) => ({
    ...line,
    notes: items[position]?.note,
    seatLabel: items[position]?.seatLabel,
  }));
