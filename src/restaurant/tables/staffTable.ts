/*
 * Turns a stored table of unknown shape into the record that the staff's screens use. The table's
 * fields are converted one by one, its orders are read in turn, and each dish is matched with its
 * kitchen line where the kitchen follows single dishes. The same kitchen lines, gathered over all
 * open orders, give the table's progress.
 */
import { toFields } from "../../core/rules/cloudValues";
import { toNumber } from "../../core/rules/recordAmounts";
import { asArray, firstText, toText } from "../../core/rules/text";
import type { StaffTable, TableDish, TableOrder } from "../../pos/tableService/tableService";
import type { StatusTone } from "../../ui/controls/statusTones";
import {
  type KitchenLine,
  type KitchenLineStatus,
  kitchenLineStatusLabels,
  normalizeKitchenLine,
} from "../kitchen/kitchenLines";
import { countProgress, describeDishProgress } from "../kitchen/production";
import { readServiceRequests } from "../operations/restaurantTables";
import { nameTable } from "../operations/tables/occupiedTables";
import { describeRequest } from "../operations/tables/tableNeeds";
import { getRestaurantOrderStatus, restaurantOrderStatusLabels } from "../orders/orderContract";
import { hasLeftKitchen } from "../orders/orderQueue";
import { describeAllergens } from "../orders/restaurantOrder";

/** Reads a table for who serves it, from the cloud or from the device's copy. */
export function readStaffTable(stored: unknown): StaffTable {
  const table = toFields(stored);
  const orders = asArray(table.openOrders);
  // Puts the lines of all orders into one list, so progress is counted for the table as a whole.
  // If no order has any, the text for the progress is empty.
  const awaited = orders.flatMap(listAwaitedLines);
  // Flags are compared with true, so a missing value or a text such as "true" counts as false.
  return {
    id: toText(table.id),
    name: nameTable({ label: firstText(table.label), tableCode: toText(table.tableCode) }),
    operationalStatus: toText(table.operationalStatus),
    accountId: toText(table.accountId),
    assignedProfileId: toText(table.assignedProfileId),
    assignedProfileName: toText(table.assignedProfileName),
    ownTable: table.ownTable === true,
    declaredGuestCount: toNumber(table.declaredGuestCount),
    allergyWarning: describeAllergens(asArray(table.declaredAllergens).map(toText)),
    awaitsFirstOrder: table.awaitsFirstOrder === true,
    calls: readServiceRequests(table.serviceRequests).map(({ id, requestType }) => ({
      id,
      ...describeRequest(requestType),
    })),
    openOrders: orders.map(readTableOrder),
    dishProgress: awaited.length > 0 ? describeDishProgress(countProgress(awaited)) : "",
  };
}

function readTableOrder(stored: unknown): TableOrder {
  const { id, orderNumber, items } = toFields(stored);
  const restaurantStatus = getRestaurantOrderStatus(stored);
  const awaited = listAwaitedLines(stored);
  // Dishes and kitchen lines are paired by position. This holds because listAwaitedLines goes
  // through the same items in the same order and gives either a line for each or none; if none,
  // every dish gets an undefined line.
  return {
    id: toText(id),
    orderNumber: toText(orderNumber),
    restaurantStatus,
    statusLabel: restaurantOrderStatusLabels[restaurantStatus],
    items: asArray(items).map((item, position) => readDish(item, awaited[position])),
  };
}

/**
 * An order's dishes as the kitchen has them, until they are at the table. None if the kitchen works with whole orders:
 * then it says nothing of each.
 */
function listAwaitedLines(order: unknown): KitchenLine[] {
  const items = asArray(toFields(order).items);
  // One dish without kitchen data is enough to treat the order as a whole: with three dishes and
  // two of them followed, the list is empty. An order without dishes passes this test, but yields
  // no lines either.
  const isFollowed = items.every((item) => toFields(item).kitchen);
  if (!isFollowed || hasLeftKitchen({ restaurantStatus: getRestaurantOrderStatus(order) })) return [];
  return items.map((item, position) => normalizeKitchenLine(item, position));
}

/**
 * Without a kitchen line the dish has no state at all, rather than a neutral one.
 */
function readDish(stored: unknown, line: KitchenLine | undefined): TableDish {
  const { lineId, productName, quantity, note, seatLabel } = toFields(stored);
  return {
    lineId: toText(lineId),
    productName: toText(productName),
    quantity: toNumber(quantity),
    note: toText(note),
    seatLabel: toText(seatLabel),
    state: line && describeState(line),
  };
}

/**
 * Only the statuses that should stand out are listed; describeState gives the others a neutral
 * tone.
 */
const stateTones: Partial<Record<KitchenLineStatus, StatusTone>> = { ready: "success", missing: "warning" };

const describeState = ({ kitchen: { status, missingReason } }: KitchenLine): TableDish["state"] => ({
  label: kitchenLineStatusLabels[status],
  tone: stateTones[status] ?? "neutral",
  missingReason,
});
