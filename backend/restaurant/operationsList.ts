import { toFields } from "../../src/core/rules/cloudValues";
import { mayAsStaff } from "../../src/core/rules/permissions";
import { asArray } from "../../src/core/rules/text";
import { addTime } from "../chance";
import type { PlainRecord } from "../firestore/values";
import { readNumber, readText } from "../plainData";
import type { RowPlace } from "../rowPages";
import { closeForgottenOrders } from "./accounts/closePaidOrders";
import { listDueEvents } from "./cateringEvents";
import { createAllergenReader } from "./diners/declaredAllergens";
import { countUnanswered } from "./guests/storedGuests";
import { hasKitchenDisplay, type StaffAtWork } from "./openRestaurant";
import { getSignalId, ORDERS, type StoredRestaurantOrder } from "./restaurantOrders";
import { listOpenRequests, MOST_SHOWN_REQUESTS } from "./serviceRequests";

const MOST_ORDERS = 40;
/** The most canceled orders in the list, where somebody can still reopen them. */
const MOST_CANCELED = 20;
const CANCELED_FOR_MS = 12 * 60 * 60_000;

/** Returns what the board shows: a page of the oldest open orders, one of the newest, and what else is going on. */
export function listOperations(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { place, stations, capabilities, profile, draft } = staff;
  const page = readOrderPage(staff, request);
  const requests = listOpenRequests(staff);
  const readAllergens = createAllergenReader(staff);
  return {
    orders: page.orders.map((order) => ({ ...order, declaredAllergens: readAllergens([order]) })),
    stations,
    pilotMetricsRows: page.orders.map(describeMetrics),
    serviceRequests: requests.slice(0, MOST_SHOWN_REQUESTS),
    serviceRequestsTruncated: requests.length > MOST_SHOWN_REQUESTS,
    dueEvents: capabilities.accounts ? listDueEvents(staff).map((event) => ({ ...event })) : [],
    advancedOperationsEnabled: hasKitchenDisplay(staff),
    canViewAnalytics: mayAsStaff(profile, "finances"),
    capabilities,
    activeQueueCoverage: { partial: page.nextCursor !== "" },
    fetchedAt: draft.now,
    nextCursor: page.nextCursor,
    hasMore: page.nextCursor !== "",
    operationSignalId: getSignalId(place),
    unansweredReservations: countUnanswered(staff),
  };
}

interface OrderPage {
  orders: StoredRestaurantOrder[];
  nextCursor: string;
}

function readOrderPage(staff: StaffAtWork, request: PlainRecord): OrderPage {
  const limit = Math.min(MOST_ORDERS, Math.max(1, Math.floor(readNumber(request, "pageSize")) || MOST_ORDERS));
  const after = readCursor(readText(request, "cursor"));
  const open = closeForgottenOrders(staff, () =>
    findOpen(staff, { oldestBy: "createdAt", limit: limit + 1, ...(after && { after }) }),
  );
  const oldest = open.slice(0, limit);
  const nextCursor = open.length > limit ? writeCursor(oldest.at(-1)) : "";
  if (after) return { orders: oldest, nextCursor };
  // The kitchen needs the oldest, and the till the newest. What nobody marks as handed over may lie between them.
  const newest = nextCursor ? findOpen(staff, { newestBy: "createdAt", limit }).reverse() : [];
  const known = new Set(oldest.map(({ id }) => id));
  const others = newest.filter(({ id }) => !known.has(id));
  const isWhole = others.length < newest.length;
  return { orders: [...oldest, ...others, ...findCanceled(staff)], nextCursor: isWhole ? "" : nextCursor };
}

function findOpen({ account, place }: StaffAtWork, page: Parameters<typeof account.findPage>[2]) {
  return account.findPage(ORDERS, { storeId: place.storeId, restaurantOpen: true }, page).map(toOrder);
}

function findCanceled({ account, place, draft }: StaffAtWork): StoredRestaurantOrder[] {
  const wanted = { storeId: place.storeId, restaurantStatus: "canceled" };
  const since = addTime(draft.now, -CANCELED_FOR_MS);
  const canceled = account.findPage(ORDERS, wanted, { newestBy: "updatedAt", limit: MOST_CANCELED });
  return canceled.map(toOrder).filter((order) => readText(order, "updatedAt") > since);
}

const toOrder = ([id, order]: [string, PlainRecord]): StoredRestaurantOrder => ({ ...order, id });

/** Describes the position of the last order that a device has. */
const writeCursor = (order: StoredRestaurantOrder | undefined): string =>
  order ? `${readText(order, "createdAt")} ${order.id}` : "";

function readCursor(cursor: string): RowPlace | undefined {
  const [time = "", key = ""] = cursor.split(" ");
  return key ? { time, key } : undefined;
}

/** Returns the fields from which the kitchen's figures are calculated. */
function describeMetrics(order: StoredRestaurantOrder): PlainRecord {
  const { id, createdAt, submittedAt, receivedAt, separateCheckCount, duplicatePreventedCount, items } = order;
  return {
    orderId: id,
    createdAt,
    ...(submittedAt !== undefined && { submittedAt }),
    ...(receivedAt !== undefined && { receivedAt }),
    ...(separateCheckCount !== undefined && { separateCheckCount }),
    ...(duplicatePreventedCount !== undefined && { duplicatePreventedCount }),
    lines: asArray(items).map((item) => ({ kitchen: toFields(toFields(item).kitchen) })),
  };
}
