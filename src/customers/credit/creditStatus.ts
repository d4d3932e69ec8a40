import { isNothingShown } from "../../core/rules/money";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { compareTexts, toLowerText, toValidDate } from "../../core/rules/text";
import { getCalendarDaysBetween, getLayawayNextDueDate, type ScheduledLayaway } from "./layawayDates";
import { getLayawayRemainingBalance } from "./layawayPayments";

/** The fields of a credit that these rules read. All versions have written their own states. */
export interface LayawayWithStatus {
  status?: unknown;
  total?: unknown;
  paidAmount?: unknown;
  remainingBalance?: unknown;
}

const PAID_STATUSES = ["paid", "pagado", "completed", "delivered"];
const COLLECTABLE_STATUSES = [
  ...["active", "consaldo", "porcobrar", "porcobro", "cobrar", "pendientecobro", "pending", "pendingpayment"],
  ...["collection", "tocollect", "open", "unpaid", "debt", "overdue", "vencido"],
];

/** Makes "Con saldo" and "con_saldo" equal. */
const toStatusKey = (status: unknown) => toLowerText(status).replace(/[\s_-]/g, "");

export const isLayawayPaidStatus = (status: unknown) => PAID_STATUSES.includes(toStatusKey(status));
export const isLayawayCollectableStatus = (status: unknown) => COLLECTABLE_STATUSES.includes(toStatusKey(status));

/** Also true when only the order was voided: goods that were returned take no further payment. */
export const isLayawayVoided = (status: unknown, orderStatus: unknown) =>
  [status, orderStatus].some((known) => isVoid({ status: known }));

/** True when the state says so, or when nothing is owed. */
export function isLayawayPaid(layaway: LayawayWithStatus): boolean {
  const isSettled = toAmount(layaway.total) > 0 && isNothingShown(getLayawayRemainingBalance(layaway));
  return isLayawayPaidStatus(layaway.status) || isSettled;
}

/** The most urgent first. */
const DUE_STATES = ["overdue", "today", "tomorrow", "upcoming", "none", "paid"] as const;
export type LayawayDueState = (typeof DUE_STATES)[number];

type CollectedLayaway = LayawayWithStatus & ScheduledLayaway;

export function getLayawayDueState(layaway: CollectedLayaway, today: string): LayawayDueState {
  if (isLayawayPaid(layaway)) return "paid";
  const days = getCalendarDaysBetween(today, getLayawayNextDueDate(layaway));
  if (days === undefined) return "none";
  if (days < 0) return "overdue";
  return days === 0 ? "today" : days === 1 ? "tomorrow" : "upcoming";
}

/** True when a payment is due today or overdue. */
export function isLayawayDue(layaway: CollectedLayaway, today: string): boolean {
  return !isVoid(layaway) && ["overdue", "today"].includes(getLayawayDueState(layaway, today));
}

type SortedLayaway = CollectedLayaway & { createdAt?: unknown; paidAt?: unknown };

/** Sorts overdue credits first. Those without a due date come last, newest first. */
export function sortLayawaysByCollectionUrgency<Layaway extends SortedLayaway>(
  layaways: readonly Layaway[],
  today: string,
): Layaway[] {
  return layaways
    .map((layaway) => ({
      layaway,
      urgency: DUE_STATES.indexOf(getLayawayDueState(layaway, today)),
      // Sorts after every date.
      dueDate: getLayawayNextDueDate(layaway) || "none",
      time: toValidDate(layaway.createdAt || layaway.paidAt).getTime(),
    }))
    .sort((a, b) => a.urgency - b.urgency || compareTexts(a.dueDate, b.dueDate) || b.time - a.time)
    .map(({ layaway }) => layaway);
}
