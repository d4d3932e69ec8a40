import { toFields } from "../../src/core/rules/cloudValues";
import { hasProfilePermission, mayTakeTableOrders, type PermissionId } from "../../src/core/rules/permissions";
import type { RestaurantTable } from "../../src/restaurant/operations/operationsState";
import { mayListTables } from "../../src/restaurant/staff/operationCapabilities";
import { normalizeTableLayout, type TableLayout } from "../../src/restaurant/tables/tableLayout";
import type { TableRecord } from "../../src/restaurant/tables/tableRecord";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readRecords, readText } from "../plainData";
import { changeRefused } from "../plainDocuments";
import { listStoreTeam } from "../storeTeam";
import { createAllergenReader } from "./diners/declaredAllergens";
import { isSeated } from "./guests/seating";
import { countGuestsByTable } from "./guestVisits";
import { hasKitchenDisplay, type StaffAtWork } from "./openRestaurant";
import { findNewestAccount, listPresentOrders, type StoredRestaurantOrder } from "./restaurantOrders";
import { listOpenRequests } from "./serviceRequests";
import { listTables } from "./tables";

/**
 * Lists a restaurant's tables with what is going on there, for those who serve them, and says what this profile may do.
 */
export function listStaffTables(staff: StaffAtWork): PlainRecord {
  const { profile, capabilities } = staff;
  if (!mayListTables(profile)) throw changeRefused();
  const canTransfer = mayMoveTables(staff);
  const orders = listPresentOrders(staff, { restaurantSource: "table" });
  const requests = listOpenRequests(staff);
  const openAccounts = new Set(orders.map(({ restaurantAccountId }) => restaurantAccountId));
  const rounds = countGuestsByTable(staff, openAccounts);
  const readAllergens = createAllergenReader(staff);
  const tables = listTables(staff.draft, staff.place)
    .map((table, index) => {
      const isHere = ({ tableId }: PlainRecord) => tableId === table.id;
      const awaitsFirstOrder = isSeated(staff, table);
      const joinedAccountId = openAccounts.has(table.joinedAccountId) ? table.joinedAccountId : "";
      const isHeld = joinedAccountId !== "" || awaitsFirstOrder;
      const open = orders.filter(isHere);
      const round = rounds.get(table.id) ?? { joinedCount: 0, readyCount: 0 };
      const layout = normalizeTableLayout(table.layout, index);
      return {
        table,
        layout,
        orders: open,
        accountId: findNewestAccount(open) || joinedAccountId,
        requests: requests.filter(isHere),
        isHeld,
        awaitsFirstOrder,
        round,
      };
    })
    .filter(({ table, orders: open }) => table.active || open.length > 0)
    .map((found) => ({ ...describeTable(staff, found), declaredAllergens: readAllergens(found.orders) }))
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

/** Returns true if a waiter may see a table. Some see only their own tables and those that nobody serves. */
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
  /** The account with which its guests pay. Empty if they haven't ordered. */
  accountId: string;
  requests: readonly PlainRecord[];
  /** True if guests of another table sit here, too, or somebody who hasn't ordered yet. */
  isHeld: boolean;
  awaitsFirstOrder: boolean;
  /** How many guests are choosing on their phones, and how many of them are ready. */
  round: { joinedCount: number; readyCount: number };
}

/** Describes a table. A free table has no waiter, whoever served it last. */
function describeTable(staff: StaffAtWork, found: TableAtWork): StaffTable {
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
    accountId: found.accountId,
    assignedProfileId,
    assignedProfileName: isTaken ? table.assignedProfileName : "",
    ownTable: assignedProfileId !== "" && assignedProfileId === staff.profile.id,
    declaredGuestCount: isTaken ? table.declaredGuestCount : 0,
    ...found.round,
    awaitsFirstOrder: found.awaitsFirstOrder,
    openOrderCount: orders.length,
    serviceRequestCount: requests.length,
    serviceRequests: requests.map(({ id, requestType }) => ({ id, requestType })),
    openOrders: orders.map((order) => describeOrder(staff, order)),
  };
}

/**
 * Returns how far the guests are with their choice, or else whether the table is taken. What the kitchen does for them
 * is in their orders.
 */
function findStatus({ orders, requests, isHeld, round }: TableAtWork): RestaurantTable["operationalStatus"] {
  const { joinedCount, readyCount } = round;
  const isTaken = orders.length > 0 || isHeld;
  if (requests.some(({ requestType }) => requestType === "check")) return "requesting_check";
  if (readyCount > 0) return readyCount < joinedCount ? "waiting" : "ready";
  // Guests' phones still count at the table after they have ordered.
  if (isTaken) return "occupied";
  return joinedCount > 0 ? "waiting" : "free";
}

function describeOrder(staff: StaffAtWork, order: StoredRestaurantOrder): PlainRecord {
  const { id, orderNumber, restaurantStatus } = order;
  const items = readRecords(order, "items").map((item) => {
    const { note, seatLabel, status, missingReason } = toFields(item.kitchen);
    return {
      lineId: readText(item, "lineId"),
      productName: readText(item, "name"),
      quantity: readNumber(item, "quantity"),
      note,
      seatLabel,
      // Where the kitchen works with whole orders, their status says it all.
      ...(hasKitchenDisplay(staff) && { kitchen: { status, missingReason } }),
    };
  });
  return { id, orderNumber, restaurantStatus, items };
}

/** Lists the waiters to whom a table can be handed over. */
export const listWaiters = ({ account, place }: StaffAtWork): { id: string; name: string }[] =>
  listStoreTeam(account, place.storeId)
    .filter(mayTakeTableOrders)
    .map((waiter) => ({ id: waiter.id, name: readText(waiter, "name") }));
