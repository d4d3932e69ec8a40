import type { TableRecord } from "../../../src/restaurant/tables/tableRecord";
import { addTime } from "../../chance";
import { refuse } from "../../errors";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import { PlainDocuments } from "../../plainDocuments";
import type { Restaurant, StaffAtWork } from "../openRestaurant";
import { findAccountOfTable, listPresentOrders, tellOfOrders } from "../restaurantOrders";
import { findTable, listTables, TABLE_COLLECTION } from "../tables";
import { changeGuests, findGuests, keepGuests, type StoredGuests } from "./storedGuests";

/** Who was forgotten there leaves no table taken on the next day. */
const LONGEST_SITTING_MS = 8 * 60 * 60_000;

/** A group was led there, and hasn't ordered yet: from the first order on the table's orders say that it is taken. */
export const isSeated = ({ draft }: Restaurant, { seatedId, seatedUntil }: TableRecord): boolean =>
  seatedId !== "" && seatedUntil > draft.now;

export const isTaken = (restaurant: Restaurant, table: TableRecord): boolean =>
  isSeated(restaurant, table) || findAccountOfTable(restaurant, table.id) !== "";

/** The same of many tables, with one look at the orders. */
export function findTakenTables(restaurant: Restaurant): (table: TableRecord) => boolean {
  const orders = listPresentOrders(restaurant);
  const [tableIds, accountIds] = [
    orders.map(({ tableId }) => tableId),
    orders.map((order) => order.restaurantAccountId),
  ];
  return (table) =>
    tableIds.includes(table.id) || accountIds.includes(table.joinedAccountId) || isSeated(restaurant, table);
}

/** Where a group can be led to now. */
export function listFreeTables(restaurant: Restaurant): PlainRecord[] {
  const isTaken = findTakenTables(restaurant);
  return listTables(restaurant.draft, restaurant.place)
    .filter((table) => table.active && !isTaken(table))
    .map(({ id, label, capacity }) => ({ id, label, capacity }));
}

/** The fields of a table where nobody was led to. */
export const notSeated = { seatedId: "", seatedUntil: "" };

const changeTable = ({ draft }: Restaurant, tableId: string, changes: Partial<TableRecord>) =>
  new PlainDocuments(draft, "").update(TABLE_COLLECTION, tableId, { ...changes, updatedAt: draft.now });

/** They sit down, and their table is open: whoever serves it finds it taken. */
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
      // Whoever takes their first order serves them.
      assignedProfileId: "",
      assignedProfileName: "",
      joinedAccountId: "",
    });
    tellOfOrders(staff, "table-opened");
    const assigned = { assignedTableId: table.id, assignedTableLabel: table.label };
    return { ...assigned, tableSessionId: seatedId, seatedAt: draft.now };
  });
}

/** They have left. A table where they ordered is free once that is paid. */
export function freeTable(restaurant: Restaurant, { assignedTableId, tableSessionId }: StoredGuests): void {
  const table = findTable(restaurant.draft, restaurant.place, assignedTableId);
  if (!table?.seatedId || table.seatedId !== tableSessionId) return;
  changeTable(restaurant, table.id, notSeated);
  tellOfOrders(restaurant, "table-freed");
}

const findSeated = (restaurant: Restaurant, assignedTableId: string) =>
  findGuests(restaurant, { assignedTableId, status: "seated" });

export function moveSeated(restaurant: Restaurant, fromTableId: string, target: TableRecord): void {
  for (const guests of findSeated(restaurant, fromTableId)) {
    keepGuests(restaurant, { ...guests, assignedTableId: target.id, assignedTableLabel: target.label });
  }
}

/** Whoever has paid for what they ordered needs nobody at the door to say that they are done. */
export function completeSeated(restaurant: Restaurant, paidOrders: readonly PlainRecord[]): void {
  const { now } = restaurant.draft;
  for (const tableId of new Set(paidOrders.map((order) => readText(order, "tableId")).filter(Boolean))) {
    const orders = paidOrders.filter((order) => order.tableId === tableId);
    for (const guests of findSeated(restaurant, tableId)) {
      // Those who paid late may have sat there before them.
      if (!orders.some((order) => readText(order, "createdAt") >= guests.seatedAt)) continue;
      keepGuests(restaurant, { ...guests, status: "completed", revision: guests.revision + 1, updatedAt: now });
    }
  }
}
