import { toFields } from "../../core/rules/cloudValues";
import { numberWithin } from "../../core/rules/rounding";
import { asArray, sanitizePlainText } from "../../core/rules/text";
import { sanitizeRestaurantId } from "../offline/cleanValues";
import type { RestaurantTable } from "./operationsState";

const TABLE_STATUSES = ["free", "occupied", "waiting", "ready", "requesting_check"] as const;

const readCapacity = numberWithin(1, 100, 4);
const readCount = numberWithin(0, 100, 0);

/** From the cloud or the device's copy. One without an id can't be opened by anybody. */
export function readRestaurantTables(stored: unknown): RestaurantTable[] {
  return asArray(stored)
    .map(readRestaurantTable)
    .filter(({ id }) => id);
}

function readRestaurantTable(stored: unknown): RestaurantTable {
  const table = toFields(stored);
  return {
    id: sanitizeRestaurantId(table.id),
    tableCode: sanitizePlainText(table.tableCode, 40),
    label: sanitizePlainText(table.label, 80),
    diningRoomId: sanitizeRestaurantId(table.diningRoomId, 80),
    capacity: readCapacity(table.capacity),
    operationalStatus: TABLE_STATUSES.find((status) => status === table.operationalStatus) ?? "free",
    declaredGuestCount: readCount(table.declaredGuestCount),
    joinedCount: readCount(table.joinedCount),
    readyCount: readCount(table.readyCount),
    openOrderCount: readCount(table.openOrderCount),
    serviceRequestCount: readCount(table.serviceRequestCount),
    ownTable: table.ownTable === true,
  };
}
