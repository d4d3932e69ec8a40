import { toFields } from "../../src/core/rules/cloudValues";
import { hasProfilePermission, mayTakeTableOrders, type PermissionId } from "../../src/core/rules/permissions";
import type { RestaurantTable } from "../../src/restaurant/operations/operationsState";
import { mayListTables } from "../../src/restaurant/staff/operationCapabilities";
import { normalizeTableLayout, type TableLayout } from "../../src/restaurant/tables/tableLayout";
import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readRecords, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { createAllergenReader } from "./diners/declaredAllergens";
import { isSeated } from "./guests/seating";
import { countGuestsByTable } from "./guestVisits";
import type { StaffAtWork } from "./openRestaurant";
import { listPresentOrders, type StoredRestaurantOrder } from "./restaurantOrders";
import { listOpenRequests } from "./serviceRequests";
import { listTables } from "./tables";

/** What a restaurant's tables are up to, for who serves them, and what this profile may do there. */
export function listStaffTables(staff: StaffAtWork): PlainRecord {
  const { profile, capabilities } = staff;
  if (!mayListTables(profile)) throw changeRefused();
  const canTransfer = mayMoveTables(staff);
  const [orders, requests] = [listPresentOrders(staff), listOpenRequests(staff)];
  const openAccounts = new Set(orders.map(({ restaurantAccountId }) => restaurantAccountId));
  const rounds = countGuestsByTable(staff, openAccounts);
  const readAllergens = createAllergenReader(staff);
  const tables = listTables(staff.draft, staff.place)
    .map((table, index) => {
      const isHere = ({ tableId }: PlainRecord) => tableId === table.id;
      const awaitsFirstOrder = isSeated(staff, table);
      const isHeld = openAccounts.has(table.joinedAccountId) || awaitsFirstOrder;
      const round = rounds.get(table.id) ?? { joinedCount: 0, readyCount: 0 };
      const layout = normalizeTableLayout(table.layout, index);
      return {
        table,
        layout,
        orders: orders.filter(isHere),
        requests: requests.filter(isHere),
        isHeld,
        awaitsFirstOrder,
        round,
      };
    })
    .filter(({ table, orders: open }) => table.active || open.length > 0)
    .map((found) => ({ ...describeTable(found, profile.id), declaredAllergens: readAllergens(found.orders) }))
    .filter((table) => seesTable(staff, table));
  return {
    tables,
    transferTargets: canTransfer ? listWaiters(staff) : [],
    canTransfer,
    canCorrect: capabilities.correct,
    canServe: capabilities.serve,
  };
}

export const mayMoveTables = ({ profile }: StaffAtWork): boolean =>
  hasProfilePermission(profile, "restaurant_tables_transfer");

/** Some waiters see their own tables, and those that nobody serves. */
export function seesTable(
  { profile, capabilities }: StaffAtWork,
  { assignedProfileId }: Pick<TableRecord, "assignedProfileId">,
): boolean {
  const has = (id: PermissionId) => hasProfilePermission(profile, id);
  const seesAll = has("restaurant_tables_view_all") || has("restaurant_tables_manage") || capabilities.accounts;
  return seesAll || !assignedProfileId || assignedProfileId === profile.id;
}

interface StaffTable extends RestaurantTable, Pick<TableRecord, "assignedProfileId" | "assignedProfileName"> {
  openOrders: PlainRecord[];
  [field: string]: unknown;
}

interface TableAtWork {
  table: TableRecord;
  layout: TableLayout;
  orders: readonly StoredRestaurantOrder[];
  requests: readonly PlainRecord[];
  /** Guests of another table sit here too, or somebody who hasn't ordered yet. */
  isHeld: boolean;
  awaitsFirstOrder: boolean;
  /** What guests choose on their telephones. */
  round: { joinedCount: number; readyCount: number };
}

/** Nobody serves a table that is free, whoever served it last. */
function describeTable(found: TableAtWork, profileId: string): StaffTable {
  const { table, layout, orders, requests, isHeld } = found;
  const { id, tableCode, label, diningRoomId, capacity } = table;
  const isTaken = orders.length > 0 || isHeld;
  const assignedProfileId = isTaken ? table.assignedProfileId : "";
  return {
    id,
    tableCode,
    label,
    diningRoomId,
    capacity,
    layout,
    operationalStatus: findStatus(found),
    assignedProfileId,
    assignedProfileName: isTaken ? table.assignedProfileName : "",
    ownTable: assignedProfileId !== "" && assignedProfileId === profileId,
    declaredGuestCount: isTaken ? table.declaredGuestCount : 0,
    ...found.round,
    awaitsFirstOrder: found.awaitsFirstOrder,
    openOrderCount: orders.length,
    serviceRequestCount: requests.length,
    serviceRequests: requests.map(({ id, requestType }) => ({ id, requestType })),
    openOrders: orders.map(describeOrder),
  };
}

/** How its guests are getting on with their choice, and else whether there are any. What the kitchen does for them stands in their orders. */
function findStatus({ orders, requests, isHeld, round }: TableAtWork): RestaurantTable["operationalStatus"] {
  const { joinedCount, readyCount } = round;
  const isTaken = orders.length > 0 || isHeld;
  if (requests.some(({ requestType }) => requestType === "check")) return "requesting_check";
  if (readyCount > 0) return readyCount < joinedCount ? "waiting" : "ready";
  // Their telephones stay at the table after they have ordered.
  if (isTaken) return "occupied";
  return joinedCount > 0 ? "waiting" : "free";
}

function describeOrder(order: StoredRestaurantOrder): PlainRecord {
  const { id, orderNumber, restaurantStatus } = order;
  const items = readRecords(order, "items").map((item) => {
    const { note, seatLabel } = toFields(item.kitchen);
    return {
      lineId: readText(item, "lineId"),
      productName: readText(item, "name"),
      quantity: readNumber(item, "quantity"),
      note,
      seatLabel,
    };
  });
  return { id, orderNumber, restaurantStatus, items };
}

/** To whom a table can be handed. */
export const listWaiters = ({ account, place }: StaffAtWork): { id: string; name: string }[] =>
  account
    .list("profiles")
    .filter(([, profile]) => profile.storeId === place.storeId && mayTakeTableOrders(profile))
    .map(([id, profile]) => ({ id, name: readText(profile, "name") }));
