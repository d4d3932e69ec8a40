import { type Fields, toFields } from "../../core/rules/cloudValues";
import { normalizeSearchText } from "../../core/rules/search";
import { firstText, toValidDate } from "../../core/rules/text";
import { isGeneralCustomer } from "../../customers/customerList";
import { getOrderCustomerName } from "../../sales/records/orderCustomer";
import type { OrderListEntry } from "../../sales/records/orderListEntry";
import type { OrderRow } from "../list/orderRow";

/** A key that is the same for all orders of one customer. Empty where an order names nobody. */
function getOrderCustomerKey(order: Fields): string {
  return (
    firstText(order.customerId, toFields(order.customerSnapshot).id) || normalizeSearchText(getOrderCustomerName(order))
  );
}

/** All that the customer of an order has on the page, the order included, the newest first. */
export function getCustomerOrderHistory(order: Fields, rows: readonly OrderRow[]): OrderListEntry[] {
  const customer = getOrderCustomerKey(order);
  if (!customer || isOfNobody(order)) return [];
  return rows
    .filter(({ record }) => getOrderCustomerKey(record) === customer)
    .map(({ entry }) => ({ entry, createdAt: toValidDate(getCreationTime(entry)).getTime() }))
    .sort((first, second) => second.createdAt - first.createdAt)
    .map(({ entry }) => entry);
}

export const getCreationTime = ({ createdAt, date }: Fields) => createdAt || date;

/** Most sales at the counter are: together they are no one's history. */
const isOfNobody = (order: Fields) =>
  isGeneralCustomer({ ...toFields(order.customerSnapshot), name: getOrderCustomerName(order) });
