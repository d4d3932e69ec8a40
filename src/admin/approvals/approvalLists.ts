import { toValidDate } from "../../core/rules/text";
import type { AuthorizationLog } from "../../customers/authorizations/authorizationLog";
import type { DiscountRequest } from "../../pos/cart/discounts/discountRequest";

/** The requests that wait for an administrator. */
export interface PendingRequests {
  discounts: DiscountRequest[];
  authorizations: AuthorizationLog[];
}

interface StoreRequests {
  discountRequests: readonly DiscountRequest[];
  authorizationLogs: readonly AuthorizationLog[];
}

/**
 * Lists the open requests, the oldest first. Those that were just decided are left out, even before the cloud confirms
 * it.
 */
export function listPendingRequests(
  { discountRequests, authorizationLogs }: StoreRequests,
  decidedIds: readonly string[],
): PendingRequests {
  const choose = <Request extends DiscountRequest | AuthorizationLog>(requests: readonly Request[]) =>
    requests
      .filter(({ id, status }) => status === "pending" && !decidedIds.includes(id))
      .sort((one, other) => getRequestTime(one).getTime() - getRequestTime(other).getTime());
  return { discounts: choose(discountRequests), authorizations: choose(authorizationLogs) };
}

export const getRequestTime = ({ date, requestedAt }: { date: string; requestedAt?: unknown }): Date =>
  toValidDate(date || requestedAt);

/** Returns a text that identifies the open requests. It is empty when there are none. */
export function getPendingApprovalKey({ discounts, authorizations }: PendingRequests): string {
  const names = [...discounts.map(({ id }) => `discount:${id}`), ...authorizations.map(({ id }) => `auth:${id}`)];
  return names.sort().join("|");
}

/** Days such as "2026-03-05". An empty text means no limit. */
export interface DayRange {
  from: string;
  to: string;
}

/**
 * Lists the answered requests of these days, the newest first. Both days are included completely, by the device's
 * calendar.
 */
export function listAnsweredRequests(
  logs: readonly AuthorizationLog[],
  { from, to }: DayRange,
): { log: AuthorizationLog; time: Date }[] {
  const start = from ? new Date(`${from}T00:00:00`).getTime() : Number.NEGATIVE_INFINITY;
  const end = to ? new Date(`${to}T23:59:59.999`).getTime() : Number.POSITIVE_INFINITY;
  return logs
    .filter(({ status }) => status !== "pending")
    .map((log) => ({ log, time: toValidDate(log.approvedAt || log.rejectedAt || log.date) }))
    .filter(({ time }) => time.getTime() >= start && time.getTime() <= end)
    .sort((one, other) => other.time.getTime() - one.time.getTime());
}
