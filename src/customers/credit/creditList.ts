import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import { createRecordSearch } from "../../core/rules/recordSearch";
import { asArray, toText, toValidDate } from "../../core/rules/text";
import {
  isLayawayCollectableStatus,
  isLayawayPaid,
  isLayawayVoided,
  sortLayawaysByCollectionUrgency,
} from "./creditStatus";
import { getLayawayNextDueDate, toLocalDateKey } from "./layawayDates";
import { findOrdersForLayaways } from "./layawayLinks";
import { getLayawayRemainingBalance } from "./layawayPayments";
import type { CreditRecord } from "./paymentActions";

/** A credit as the page shows it, with its order and its customer. */
export interface CreditEntry {
  layaway: CreditRecord;
  order: CreditRecord | null;
  /** The customer's record, or else the copy that the credit keeps. Null when there is neither. */
  customer: Fields | null;
}

export interface CreditLists {
  layaways: readonly CreditRecord[];
  orders: readonly CreditRecord[];
  activeCustomers: readonly { id: string }[];
}

/**
 * Returns the same entry as long as nothing in it has changed, so that its card isn't redrawn and its search texts stay
 * valid.
 */
export function createCreditReader() {
  const known = new WeakMap<CreditRecord, CreditEntry>();
  return {
    search: createRecordSearch(listSearchTexts),
    read({ layaways, orders, activeCustomers }: CreditLists): CreditEntry[] {
      const linked = findOrdersForLayaways(layaways, orders);
      const customers = new Map(activeCustomers.map((customer) => [customer.id, customer]));
      return layaways.map((layaway) => {
        const order = linked.get(layaway) ?? null;
        const snapshot = layaway.customerSnapshot ? toFields(layaway.customerSnapshot) : null;
        const customer = customers.get(toText(layaway.customerId)) ?? snapshot;
        const before = known.get(layaway);
        if (before && before.order === order && before.customer === customer) return before;
        const entry = { layaway, order, customer };
        known.set(layaway, entry);
        return entry;
      });
    },
  };
}

function listSearchTexts({ layaway, order, customer }: CreditEntry): unknown[][] {
  const pick = (record: Fields | null, names: readonly string[]) => names.map((name) => record?.[name]);
  const numbers = ["id", "orderNumber", "invoiceNumber", "invoiceCode", "reference"];
  const buyer = ["orderId", "customerName", "customerPhone", "customerDocument", "notes"];
  const goods = asArray(layaway.items).flatMap((item) =>
    pick(toFields(item), ["name", "code", "barcode", "sku", "variantName"]),
  );
  return [
    [
      ...pick(layaway, [...numbers, ...buyer]),
      ...pick(customer, ["name", "phone", "document"]),
      ...pick(order, [...numbers, "paymentMethod"]),
      ...goods,
    ],
  ];
}

export type CreditTab = "active" | "paid" | "all";

const isListed: Record<CreditTab, (layaway: CreditRecord) => boolean> = {
  active: (layaway) =>
    !isVoid(layaway) &&
    !isLayawayPaid(layaway) &&
    (getLayawayRemainingBalance(layaway) > 0 || isLayawayCollectableStatus(layaway.status)),
  paid: (layaway) => !isVoid(layaway) && isLayawayPaid(layaway),
  all: () => true,
};

/** Sorted by who has to pay first. */
export function listCredits(entries: readonly CreditEntry[], tab: CreditTab, today: string): CreditEntry[] {
  const listed = new Map(
    entries.filter((entry) => isListed[tab](getShownLayaway(entry))).map((entry) => [entry.layaway, entry]),
  );
  return sortLayawaysByCollectionUrgency([...listed.keys()], today).flatMap((layaway) => listed.get(layaway) ?? []);
}

export interface DayRange {
  start: string;
  end: string;
}

/**
 * Finds credits with a payment or a due date in these days. A single day is a range of its own, and the two can be
 * given in either order.
 */
export function createDayFilter({ start, end }: DayRange): (entry: CreditEntry) => boolean {
  const [first = "", last = first] = [start, end].filter(Boolean).sort();
  if (!first) return () => true;
  return ({ layaway, order }) => {
    const { createdAt, date, dueDate, nextDueDate, reminderDates } = layaway;
    const own = [createdAt, date, dueDate, nextDueDate, getLayawayNextDueDate(layaway), ...asArray(reminderDates)];
    return [...own, order?.createdAt, order?.date].map(toLocalDateKey).some((day) => day >= first && day <= last);
  };
}

/** The credit as its card shows it: voided when its order is. */
export function getShownLayaway({ layaway, order }: CreditEntry): CreditRecord {
  return isLayawayVoided(layaway.status, order?.status) ? { ...layaway, status: "canceled" } : layaway;
}

/** What is still owed for these credits together. */
export function sumOwed(entries: readonly CreditEntry[]): number {
  return entries
    .filter((entry) => isListed.active(getShownLayaway(entry)))
    .reduce((sum, { layaway }) => sum + getLayawayRemainingBalance(layaway), 0);
}

/** All credits of the customer who has this one. */
export function listCustomerCredits(
  { layaway }: Pick<CreditEntry, "layaway">,
  entries: readonly CreditEntry[],
): CreditEntry[] {
  const field = layaway.customerId ? "customerId" : "customerName";
  return entries.filter((entry) => entry.layaway[field] === layaway[field]);
}

/** What the customer who has this credit still owes, the oldest first. */
export function listCustomerDebts(
  credit: Pick<CreditEntry, "layaway">,
  entries: readonly CreditEntry[],
): CreditRecord[] {
  const getTime = ({ createdAt }: CreditRecord) => toValidDate(createdAt).getTime();
  return listCustomerCredits(credit, entries)
    .filter((entry) => isListed.active(getShownLayaway(entry)))
    .map(({ layaway }) => layaway)
    .sort((one, other) => getTime(one) - getTime(other));
}

const MOST_PAST_ORDERS = 8;

/** Other orders of the same customer, newest first. */
export function listCustomerOrderHistory(layaway: CreditRecord, orders: readonly CreditRecord[]): CreditRecord[] {
  const { customerId, customerName } = layaway;
  const getTime = ({ createdAt, date }: CreditRecord) => toValidDate(createdAt || date).getTime();
  return orders
    .filter(
      (order) =>
        (customerId && order.customerId === customerId) || (customerName && order.customerName === customerName),
    )
    .sort((one, other) => getTime(other) - getTime(one))
    .slice(0, MOST_PAST_ORDERS);
}

/** The credit's order as its detail shows it, with what was paid. */
export function openLayawayOrderDetail({ layaway, order }: CreditEntry): CreditRecord {
  const { total, paidAmount } = layaway;
  return {
    ...layaway,
    ...order,
    id: order?.id || toText(layaway.orderId) || `layaway-${layaway.id}`,
    layawayId: layaway.id,
    orderNumber: toText(order?.orderNumber || layaway.orderNumber),
    items: asArray(order?.items).length > 0 ? order?.items : layaway.items,
    total: toAmount(total || order?.total),
    paidAmount: toAmount(paidAmount),
    remainingBalance: getLayawayRemainingBalance(layaway),
  };
}
