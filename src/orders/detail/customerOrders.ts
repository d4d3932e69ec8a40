import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeSearchText } from "../../core/rules/search";
import { firstText, toValidDate } from "../../core/rules/text";
import type { OrderListEntry, OrderRow } from "../list/orderRow";

/** Tells one customer's orders from the others'. Empty where an order names nobody. */
export function getOrderCustomerKey({ customerId, customerName, customerSnapshot }: Fields): string {
  const { id, name } = toFields(customerSnapshot);
  return firstText(customerId, id) || normalizeSearchText(firstText(customerName, name));
}

/** All that the customer of an order has on the page, the order included, the newest first. */
export function getCustomerOrderHistory(order: Fields, rows: readonly OrderRow[]): OrderListEntry[] {
  const customer = getOrderCustomerKey(order);
  if (!customer) return [];
  return rows
    .filter(({ record }) => getOrderCustomerKey(record) === customer)
    .map(({ entry }) => ({ entry, createdAt: toValidDate(getCreationTime(entry)).getTime() }))
    .sort((first, second) => second.createdAt - first.createdAt)
    .map(({ entry }) => entry);
}

export const getCreationTime = ({ createdAt, date }: Fields) => createdAt || date;
