/*
 * Turns loosely typed rows into tables and service requests, and works out what both lists look
 * like once a request has been settled. The readers rebuild each row field by field, so a field
 * that isn't named here is dropped, and so is a row without an id. Settling works on the lists it
 * is given and returns new values for the caller to store: it changes nothing in place.
 */
import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { asArray, firstText, sanitizePlainText, toText } from "../../core/rules/text";
import { sanitizeRestaurantId } from "../offline/cleanValues";
import { normalizeTableLayout } from "../tables/tableLayout";
import {
  type RestaurantOperationsState,
  type RestaurantTable,
  TABLE_STATUSES,
  type TableServiceRequest,
} from "./operationsState";
import { matchesTable } from "./tables/tableNeeds";

const readCapacity = numberWithin(1, 100, 4);
const readCount = numberWithin(0, 100, 0);

/** Tables from the cloud or the device's copy, without those that lack an id and can't be opened. */
export function readRestaurantTables(stored: unknown): RestaurantTable[] {
  // Rows are numbered before the ones without an id are dropped. If the first of three has none,
  // the other two still get their layouts with index 1 and 2.
  return asArray(stored)
    .map(readRestaurantTable)
    .filter(({ id }) => id);
}

function readRestaurantTable(stored: unknown, index: number): RestaurantTable {
  const table = toFields(stored);
  // A blank status counts as "free", while a text that isn't in TABLE_STATUSES becomes "other"
  // below, so an unfamiliar state doesn't pass for a free table.
  const status = toText(table.operationalStatus).trim() || "free";
  return {
    id: sanitizeRestaurantId(table.id),
    tableCode: sanitizePlainText(firstText(table.tableCode, table.tableNumber), 40),
    label: sanitizePlainText(table.label, 80),
    diningRoomId: sanitizeRestaurantId(table.diningRoomId, 80),
    capacity: readCapacity(table.capacity),
    operationalStatus: TABLE_STATUSES.find((known) => known === status) ?? "other",
    accountId: toText(table.accountId),
    declaredGuestCount: readCount(table.declaredGuestCount),
    joinedCount: readCount(table.joinedCount),
    readyCount: readCount(table.readyCount),
    openOrderCount: readCount(table.openOrderCount),
    serviceRequestCount: readCount(table.serviceRequestCount),
    ownTable: table.ownTable === true,
    layout: normalizeTableLayout(table.layout, index),
  };
}

/** Removes a request once somebody has gone to the table. Other requests of the table stay. */
export function settleServiceRequest(
  { tables, serviceRequests }: Pick<RestaurantOperationsState, "tables" | "serviceRequests">,
  requestId: string,
) {
  // With an unknown id, or one that was settled before, nothing is found: every request stays and
  // no table's count is lowered again.
  const settled = serviceRequests.find(({ id }) => id === requestId);
  const open = serviceRequests.filter((request) => request !== settled);
  const isCheckAsked = (table: RestaurantTable) =>
    open.some((request) => request.requestType === "check" && matchesTable(request, table));
  // With two requests for the check, settling one takes the count from 2 to 1 and the table goes
  // on asking. It becomes "occupied" once no open request for the check matches it. A count of 0
  // stays 0.
  const update = (table: RestaurantTable): RestaurantTable => ({
    ...table,
    serviceRequestCount: Math.max(0, table.serviceRequestCount - 1),
    operationalStatus:
      table.operationalStatus === "requesting_check" && !isCheckAsked(table) ? "occupied" : table.operationalStatus,
  });
  return {
    tables: settled ? tables.map((table) => (matchesTable(settled, table) ? update(table) : table)) : tables,
    serviceRequests: open,
  };
}

/** Requests without those that lack an id and can't be settled. */
export function readServiceRequests(stored: unknown): TableServiceRequest[] {
  return asArray(stored)
    .map(toFields)
    .map(({ id, tableId, tableCode, tableLabel, requestType, createdAt }) => ({
      id: toText(id),
      tableId: toText(tableId),
      tableCode: toText(tableCode),
      tableLabel: toText(tableLabel),
      requestType: toText(requestType),
      createdAt: toText(createdAt),
    }))
    .filter(({ id }) => id);
}
