import { firstText, toText } from "../../../src/core/rules/text";
import {
  getRestaurantOrderSource,
  getRestaurantOrderStatus,
  isRestaurantOrderPaid,
  type RestaurantOrderSource,
} from "../../../src/restaurant/orders/orderContract";
import { normalizeRestaurantDeliveryPricing } from "../../../src/restaurant/settings/deliveryPricing";
import { addTime } from "../../chance";
import type { PlainRecord } from "../../firestore/values";
import { readText } from "../../plainData";
import { completeSeated } from "../guests/seating";
import type { StaffAtWork } from "../openRestaurant";
import {
  changeRestaurantOrder,
  describeStatus,
  findAccountOfTable,
  ORDERS,
  type StoredRestaurantOrder,
} from "../restaurantOrders";
import { settleBillRequests } from "../serviceRequests";
import { listTables } from "../tables";
import { type CountedAccount, openAccount } from "./countAccount";
import { settlePoints } from "./loyaltyPoints";
import { refreshAccount } from "./refreshAccount";

export const closeOrder = ({ draft, profile }: StaffAtWork): PlainRecord => ({
  ...describeStatus("closed"),
  closedAt: draft.now,
  closedByProfileId: profile.id,
});

/**
 * Closes the orders of a paid account that the guests have already got, so that their table is free. The others close
 * when they are served. Whoever moves an order, or changes what is owed, calls this afterwards.
 */
export function closePaidOrders(staff: StaffAtWork, account: CountedAccount): CountedAccount {
  if (account.view.balanceDue !== 0) return account;
  // What a guest still owed can have been taken off the account after their last payment.
  settlePoints(staff, openAccount(staff, account.id));
  // Where guests have left, others may sit by now.
  const isTheirs = (tableId: string) => ["", account.id].includes(findAccountOfTable(staff, tableId));
  const joined = listTables(staff.draft, staff.place, { joinedAccountId: account.id });
  const tableIds = new Set([
    ...account.orders.map((order) => readText(order, "tableId")).filter(Boolean),
    ...joined.map(({ id }) => id),
  ]);
  settleBillRequests(staff, new Set([...tableIds].filter(isTheirs)));
  const present = account.orders.filter(
    ({ restaurantStatus, visitEndedAt }) => restaurantStatus !== "canceled" && !visitEndedAt,
  );
  completeSeated(staff, present);
  return moveOrders(staff, account, listLastSteps(staff), closeOrder(staff));
}

const HOUR_MS = 60 * 60_000;
/** So long after it was ordered, nobody waits for what is paid any more. */
const LONGEST_WAITS_MS: Record<RestaurantOrderSource, number> = {
  // No kitchen is that late.
  table: 2 * HOUR_MS,
  // What is brought for a price agreed on by chat has no time of its own: some pay at noon for the evening.
  delivery: 12 * HOUR_MS,
  // Nobody asks guests when they come for it: some pay today for tomorrow.
  pickup: 36 * HOUR_MS,
  unknown: 12 * HOUR_MS,
};

/** So long after it was ready, guests have fetched what they had paid, though nobody has marked it. */
const FETCHED_AFTER_MS = 12 * HOUR_MS;

/** The most pages of forgotten orders that are closed at once. Others close when somebody looks again. */
const MOST_PAGES = 5;

/**
 * Lists a page of open orders without those that guests have paid and nobody has marked since. Where few follow the board,
 * they would fill the page, and the bills of those who sit there now would be missing.
 */
export function closeForgottenOrders(staff: StaffAtWork, list: () => StoredRestaurantOrder[]): StoredRestaurantOrder[] {
  const { account, draft } = staff;
  // Without `closedAt`: their guests left before, what others have ordered since isn't late, and nobody is told.
  const closed = { ...describeStatus("closed"), updatedAt: draft.now };
  let orders = list();
  for (let page = 0; page < MOST_PAGES; page++) {
    const forgotten = orders.filter((order) => isForgotten(order, draft.now));
    if (forgotten.length === 0) break;
    for (const { id } of forgotten) account.update(ORDERS, id, closed);
    orders = list();
  }
  return orders;
}

function isForgotten(order: StoredRestaurantOrder, now: string): boolean {
  if (!isRestaurantOrderPaid(order)) return false;
  const source = getRestaurantOrderSource(order);
  const wantedAt = firstText(order.scheduledFor, order.createdAt);
  if (source === "pickup" && getRestaurantOrderStatus(order) === "ready") {
    const longAgo = addTime(now, -FETCHED_AFTER_MS);
    return wantedAt < longAgo && toText(order.updatedAt) < longAgo;
  }
  return wantedAt < addTime(now, -LONGEST_WAITS_MS[source]);
}

/** Returns the statuses in which nothing but the payment is missing. Some restaurants include deliveries on their way. */
function listLastSteps({ settings }: StaffAtWork): string[] {
  const { paidAutoCloseStage } = normalizeRestaurantDeliveryPricing(settings.deliveryPricing);
  const arrived = ["served", "delivered", "awaiting_payment"];
  return paidAutoCloseStage === "dispatch" ? [...arrived, "dispatched"] : arrived;
}

/**
 * Reopens the orders of an account when somebody has to pay again. They don't go back to the table, since whoever sits
 * there by now has an account of their own.
 */
export function reopenOrders(staff: StaffAtWork, account: CountedAccount): CountedAccount {
  if (account.view.balanceDue === 0) return account;
  const reopened = { ...describeStatus("awaiting_payment"), closedAt: "", visitEndedAt: staff.draft.now };
  return moveOrders(staff, account, ["closed"], reopened);
}

function moveOrders(staff: StaffAtWork, account: CountedAccount, from: string[], changes: PlainRecord): CountedAccount {
  const moved = account.orders.filter(({ restaurantStatus }) => from.includes(toText(restaurantStatus)));
  if (moved.length === 0) return account;
  for (const { id } of moved) changeRestaurantOrder(staff, id, changes, { reason: "account" });
  return refreshAccount(staff, account.id);
}
