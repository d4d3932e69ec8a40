import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import type { OrderRecord } from "./saleRecords";

type NamedOrder = Fields | Pick<OrderRecord, "customerName" | "customerSnapshot">;

/** Whom a sale or an order is for, in its own words; empty when it names nobody. */
export function getOrderCustomerName({ customerName, customerSnapshot }: NamedOrder): string {
  return firstText(customerName, toFields(customerSnapshot).name);
}
