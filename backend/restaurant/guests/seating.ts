import type { TableRecord } from "../../../src/restaurant/tables/tableRecord";
import { addTime } from "../../chance";
import { refuse } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import { PlainDocuments } from "../../plainDocuments";
import { endUnorderedVisit } from "../guestVisits";
import type { Restaurant, StaffAtWork } from "../openRestaurant";
import { findAccountOfTable, listPresentOrders, tellOfOrders } from "../restaurantOrders";
import { findTable, listTables, TABLE_COLLECTION } from "../tables";
import { changeGuests, findGuests, keepGuests, type StoredGuests } from "./storedGuests";

/**
 * How long a table counts as taken after a group was led there. A group that was forgotten doesn't block the table on
 * the next day.
 */
export const LONGEST_SITTING_MS = 8 * 60 * 60_000;

/**
 * Returns true if a group was led to the table and hasn't ordered yet. From the first order on, the table's orders say
 * that it is taken.
 */
export const isSeated = ({ draft }: Restaurant, { seatedId, seatedUntil }: TableRecord): boolean =>
  seatedId !== "" && seatedUntil > draft.now;

export const isTaken = (restaurant: Restaurant, table: TableRecord): boolean =>
  isSeated(restaurant, table) || findAccountOfTable(restaurant, table.id) !== "";

/** Returns a function that answers `isTaken` for many tables, after reading the orders once. */
export function findTakenTables(restaurant: Restaurant): (table: TableRecord) => boolean {
  const orders = listPresentOrders(restaurant, { restaurantSource: "table" });
  const [tableIds, accountIds] = [
    orders.map(({ tableId }) => tableId),
    orders.map((order) => order.restaurantAccountId),
  ];
  return (table) =>
    tableIds.includes(table.id) || accountIds.includes(table.joinedAccountId) || isSeated(restaurant, table);
}

/** Lists the tables to which a group can be led now. */
export function listFreeTables(restaurant: Restaurant): PlainRecord[] {
  const isTaken = findTakenTables(restaurant);
  return listTables(restaurant.draft, restaurant.place)
    .filter((table) => table.active && !isTaken(table))
    .map(({ id, label, capacity }) => ({ id, label, capacity }));
}

/** The fields of a table to which nobody was led. */
export const notSeated = { seatedId: "", seatedUntil: "" };

const changeTable = ({ draft }: Restaurant, tableId: string, changes: Partial<TableRecord>) =>
  new PlainDocuments(draft, "").update(TABLE_COLLECTION, tableId, { ...changes, updatedAt: draft.now });

/** Seats a group at a table. From then on whoever serves the table finds it taken. */
export function seatAtTable(staff: StaffAtWork, request: PlainRecord): StoredGuests {
  const { draft, place } = staff;
  return changeGuests(staff, request, "seated", ({ partySize }) => {
    const table = findTable(draft, place, readText(request, "tableId"));
    if (!table?.active) throw refuse("Esta mesa ya no recibe comensales. Elige otra.");
    if (isTaken(staff, table)) throw refuse(`${table.label} ya está ocupada. Elige una mesa libre.`);
    const seatedId = draft.newId();
    changeTable(staff, table.id, {
      seatedId,
      seatedUntil: addTime(draft.now, LONGEST_SITTING_MS),
      declaredGuestCount: partySize,
      // Whoever takes the group's first order will serve them.
      assignedProfileId: "",
      assignedProfileName: "",
      joinedAccountId: "",
    });
    tellOfOrders(staff, "table-opened");
    const assigned = { assignedTableId: table.id, assignedTableLabel: table.label };
    return { ...assigned, tableSessionId: seatedId, seatedAt: draft.now };
  });
}

/** Frees the table of guests who have left. A table where they have ordered is free once that is paid. */
export function freeTable(restaurant: Restaurant, { assignedTableId, tableSessionId }: StoredGuests): void {
  const table = findTable(restaurant.draft, restaurant.place, assignedTableId);
  if (!table?.seatedId || table.seatedId !== tableSessionId) return;
  changeTable(restaurant, table.id, notSeated);
  endUnorderedVisit(restaurant, table.id);
  tellOfOrders(restaurant, "table-freed");
}

const findSeated = (restaurant: Restaurant, assignedTableId: string) =>
  findGuests(restaurant, { assignedTableId, status: "seated" });

export function moveSeated(restaurant: Restaurant, fromTableId: string, target: TableRecord): void {
  for (const guests of findSeated(restaurant, fromTableId)) {
    keepGuests(restaurant, { ...guests, assignedTableId: target.id, assignedTableLabel: target.label });
  }
}

/** Marks guests as done when they have paid for what they ordered, so that nobody at the door has to. */
export function completeSeated(restaurant: Restaurant, paidOrders: readonly PlainRecord[]): void {
  const { now } = restaurant.draft;
  for (const tableId of new Set(paidOrders.map((order) => readText(order, "tableId")).filter(Boolean))) {
    const orders = paidOrders.filter((order) => order.tableId === tableId);
    for (const guests of findSeated(restaurant, tableId)) {
      // People who paid late may have sat there before these guests.
      if (!orders.some((order) => readText(order, "createdAt") >= guests.seatedAt)) continue;
      keepGuests(restaurant, { ...guests, status: "completed", revision: guests.revision + 1, updatedAt: now });
    }
  }
}
