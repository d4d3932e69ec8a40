import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { changeRefused, PlainDocuments } from "../plainDocuments";
import { isTaken, moveSeated, notSeated } from "./guests/seating";
import { endUnorderedVisit, moveVisit } from "./guestVisits";
import type { StaffAtWork } from "./openRestaurant";
import { changeRestaurantOrder, findAccountOfTable, listOpenOrders, tellOfOrders } from "./restaurantOrders";
import { listOpenRequests, SERVICE_REQUESTS } from "./serviceRequests";
import { listWaiters, mayMoveTables, seesTable } from "./staffTables";
import { describePlace, findTable, TABLE_COLLECTION } from "./tables";

/** Hands a table's guests over to another waiter. */
export function transferTable(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const table = openTable(staff, readText(request, "tableId"));
  const waiter = listWaiters(staff).find(({ id }) => id === readText(request, "targetProfileId"));
  if (!waiter) throw refuse("Este mesero ya no atiende mesas. Actualiza las mesas y elige otro.");
  const assigned = { assignedProfileId: waiter.id, assignedProfileName: waiter.name };
  changeTable(staff, table, assigned);
  tellOfOrders(staff, "table-transferred");
  return assigned;
}

/**
 * Moves a table's guests to a free table, or gives them that table in addition to theirs. Either way they go on paying
 * with one account. Guests who have several tables can also move together: the one that they leave is free.
 */
export function relocateTable(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const source = openTable(staff, readText(request, "sourceTableId"));
  const target = findTable(staff.draft, staff.place, readText(request, "targetTableId"));
  if (!target?.active) throw refuse("Esta mesa ya no recibe pedidos. Actualiza las mesas y elige otra.");
  if (target.id === source.id) throw refuse("Elige otra mesa.");
  const joinedAccountId = findAccountOfTable(staff, source.id);
  const isTheirs = joinedAccountId !== "" && findAccountOfTable(staff, target.id) === joinedAccountId;
  if (isTheirs && request.action === "merge") throw refuse(`${target.label} ya comparte esta cuenta.`);
  if (!isTheirs && isTaken(staff, target)) throw refuse(`${target.label} ya está ocupada. Elige una mesa libre.`);
  if (request.action === "merge" && !joinedAccountId) {
    throw refuse(`${source.label} aún no tiene pedidos. Envía el primero antes de unirle otra mesa.`);
  }
  const { assignedProfileId, assignedProfileName, declaredGuestCount } = source;
  const assigned = { assignedProfileId, assignedProfileName, declaredGuestCount };
  if (!isTheirs) {
    // Whoever looked at the menu there before has left.
    endUnorderedVisit(staff, target.id);
    changeTable(staff, target, { ...assigned, joinedAccountId, ...notSeated });
  }
  // They still sit at the first table, too, if what they had ordered there is voided.
  if (request.action === "merge") changeTable(staff, source, { joinedAccountId });
  else moveGuests(staff, source, target);
  tellOfOrders(staff, "table-relocated");
  return { sourceTableId: source.id, targetTableId: target.id };
}

/** Moves the guests' orders, and their calls for a waiter, to the table where they sit now. */
function moveGuests(staff: StaffAtWork, source: TableRecord, target: TableRecord): void {
  const { id: tableId, tableCode, label: tableLabel } = target;
  // What they have paid and eaten goes along: it is theirs, and counts again once they order more.
  const wanted = { tableId: source.id, restaurantAccountId: findAccountOfTable(staff, source.id) };
  moveVisit(staff, source.id, tableId);
  moveSeated(staff, source.id, target);
  const { seatedId, seatedUntil } = source;
  changeTable(staff, target, { seatedId, seatedUntil });
  for (const { id } of listOpenOrders(staff, wanted)) {
    changeRestaurantOrder(staff, id, describePlace(target), { reason: "table-moved" });
  }
  for (const asked of listOpenRequests(staff).filter((open) => open.tableId === source.id)) {
    staff.account.update(SERVICE_REQUESTS, asked.id, { tableId, tableCode, tableLabel, updatedAt: staff.draft.now });
  }
  changeTable(staff, source, { joinedAccountId: "", ...notSeated });
}

/** Returns a table where somebody sits and which this profile may hand over. Refuses any other. */
function openTable(staff: StaffAtWork, tableId: string): TableRecord {
  if (!mayMoveTables(staff)) throw changeRefused();
  const table = findTable(staff.draft, staff.place, tableId);
  if (!table) throw refuse("Esta mesa ya no existe. Actualiza las mesas.");
  if (!seesTable(staff, table)) throw changeRefused();
  if (!isTaken(staff, table)) throw refuse(`${table.label} ya no tiene una cuenta abierta.`);
  return table;
}

function changeTable({ draft }: StaffAtWork, { id }: TableRecord, changes: Partial<TableRecord>): void {
  new PlainDocuments(draft, "").update(TABLE_COLLECTION, id, { ...changes, updatedAt: draft.now });
}
