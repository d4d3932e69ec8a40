import { firstText, toLowerText } from "../../core/rules/text";
import type { StoredRecord } from "../state/collections";

/** How much waits for somebody in the open store. The menus show it as numbers and dots. */
export interface PendingWork {
  /** Orders that the store has to act on; in a restaurant, those in service. */
  orders: number;
  customOrders: number;
  /** Store credit that is due today or was before. */
  dueCredits: number;
  adminRequests: number;
  /** Orders and forms that buyers have sent and nobody has taken up. */
  buyersInbox: number;
  /** 0 or 1: the menus only show whether there are any. */
  lowStockProducts: number;
}

const IN_SERVICE = ["received", "preparing", "ready", "awaiting_payment"];

export const isOrderInService = ({ restaurantStatus }: { restaurantStatus?: unknown }): boolean =>
  IN_SERVICE.includes(toLowerText(restaurantStatus));

/** Discounts and other things that a profile has asked the administrator to allow, besides those of `askingProfileId`. */
export function countAdminRequests(
  { discount_requests, authorization_logs }: Record<"discount_requests" | "authorization_logs", StoredRecord[]>,
  activeStoreId: string,
  askingProfileId = "",
): number {
  const isOwn = ({ cashierId, profileId }: StoredRecord) =>
    askingProfileId !== "" && firstText(cashierId, profileId) === askingProfileId;
  const requests = [...discount_requests, ...authorization_logs];
  return requests.filter(
    (request) => request.storeId === activeStoreId && request.status === "pending" && !isOwn(request),
  ).length;
}
