import { addTime } from "../chance";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { LONGEST_VISIT_MS } from "./guestVisits";
import type { Restaurant, StaffAtWork } from "./openRestaurant";
import { tellOfOrders } from "./restaurantOrders";

/**
 * The collection of what guests ask for at their tables. Its fields are `tableId`, `tableLabel`, `tableCode`,
 * `requestType`, and a `status` that is "open" at first.
 */
export const SERVICE_REQUESTS = "restaurant_service_requests";

export const MOST_SHOWN_REQUESTS = 50;

/**
 * Lists the open requests, oldest first. If there are more than can be shown, the list has one too many. Where nobody has
 * ticked a request off, it ends with the longest visit: its guests are gone, and it would take the place of others'.
 */
export function listOpenRequests({ account, place, draft }: StaffAtWork): (PlainRecord & { id: string })[] {
  // Each id comes after this key.
  const after = { key: "0", time: addTime(draft.now, -LONGEST_VISIT_MS) };
  const page = { oldestBy: "createdAt", after, limit: MOST_SHOWN_REQUESTS + 1 };
  const open = account.findPage(SERVICE_REQUESTS, { storeId: place.storeId, status: "open" }, page);
  return open.map(([id, request]) => ({ ...request, id }));
}

interface AskedService {
  tableId: string;
  requestType: string;
}

const findOpenRequests = ({ account, place }: Restaurant, asked: AskedService): string[] =>
  account.find(SERVICE_REQUESTS, { storeId: place.storeId, status: "open", ...asked }).map(([id]) => id);

/** Returns the id of an open request, if the table has already asked for the same. */
export const findOpenRequest = (restaurant: Restaurant, asked: AskedService): string | undefined =>
  findOpenRequests(restaurant, asked)[0];

export const isAskedSince = ({ account }: Restaurant, requestId: string, time: string): boolean =>
  readText(account.get(SERVICE_REQUESTS, requestId) ?? {}, "createdAt") >= time;

/** Whether the restaurant has heard of a request since then, also if its guests asked for the first time before. */
export const isToldSince = ({ account }: Restaurant, requestId: string, time: string): boolean =>
  readText(account.get(SERVICE_REQUESTS, requestId) ?? {}, "updatedAt") >= time;

export const endRequest = ({ account, draft }: Restaurant, requestId: string, by: PlainRecord = {}): void =>
  account.update(SERVICE_REQUESTS, requestId, {
    status: "resolved",
    resolvedAt: draft.now,
    ...by,
    updatedAt: draft.now,
  });

/** Marks a request as done. Two waiters may both do so. */
export function resolveRequest(staff: StaffAtWork, request: PlainRecord): PlainRecord {
  const { account, place } = staff;
  const requestId = readText(request, "requestId");
  const known = requestId ? account.get(SERVICE_REQUESTS, requestId) : undefined;
  if (known?.storeId !== place.storeId) throw new ServiceError("NOT_FOUND", "Esta solicitud ya no existe.");
  if (known.status !== "open") return { requestId, idempotent: true };
  settleRequest(staff, requestId);
  return { requestId, idempotent: false };
}

/**
 * Closes the requests for the bill once it is paid. Otherwise the table's next guests would seem to ask for theirs. There
 * are two where guests from two tables have moved together.
 */
export function settleBillRequests(staff: StaffAtWork, tableIds: ReadonlySet<string>): void {
  for (const tableId of tableIds) {
    for (const requestId of findOpenRequests(staff, { tableId, requestType: "check" })) settleRequest(staff, requestId);
  }
}

function settleRequest(staff: StaffAtWork, requestId: string): void {
  const { id: resolvedByProfileId, name: resolvedByProfileName } = staff.profile;
  endRequest(staff, requestId, { resolvedByProfileId, resolvedByProfileName });
  tellOfOrders(staff, "service-request");
}
