import { toLowerText, toText } from "../../core/rules/text";

/** What is compared of two copies of one sale, or of one order. */
interface SaleCopy {
  id?: unknown;
  storeId?: unknown;
  orderNumber?: unknown;
  editedAt?: unknown;
  updatedAt?: unknown;
  createdAt?: unknown;
  date?: unknown;
  editCount?: unknown;
  customerId?: unknown;
  customerName?: unknown;
  customerSnapshot?: unknown;
  customer?: unknown;
  localFirst?: unknown;
}

/**
 * A sale can be stored twice, by this device and by the cloud, under two ids and one order number. The better copy stays,
 * in its place; a record without a number always does.
 */
export function dedupeSalesByOrderNumber<Sale extends SaleCopy>(sales: readonly Sale[], fallbackStoreId = ""): Sale[] {
  const keys = sales.map((sale) => getSaleOrderNumberKey(sale, fallbackStoreId));
  const preferred = new Map<string, Sale>();
  sales.forEach((sale, index) => {
    const key = keys[index];
    if (!key || !sale.id) return;
    const rival = preferred.get(key);
    if (!rival || compareSaleRecordPreference(sale, rival) > 0) preferred.set(key, sale);
  });
  return sales.filter((sale, index) => !keys[index] || preferred.get(keys[index]) === sale);
}

function getSaleOrderNumberKey({ storeId, orderNumber }: SaleCopy, fallbackStoreId: string): string {
  const number = toLowerText(orderNumber).trim();
  return number && `${toText(storeId).trim() || fallbackStoreId}::${number}`;
}

/** Above 0 when the first is the better copy. */
function compareSaleRecordPreference(first: SaleCopy, second: SaleCopy): number {
  return (
    getRecordActivityTime(first) - getRecordActivityTime(second) ||
    (Number(first.editCount) || 0) - (Number(second.editCount) || 0) ||
    getSaleCustomerCompleteness(first) - getSaleCustomerCompleteness(second) ||
    (toText(first.id) > toText(second.id) ? 1 : -1)
  );
}

function getRecordActivityTime({ editedAt, updatedAt, createdAt, date, localFirst }: SaleCopy): number {
  const { updatedAtLocal } = toFields(localFirst);
  return Math.max(...[editedAt, updatedAt, updatedAtLocal, createdAt, date].map(toTimestampMs));
}

/** A date, a text or the cloud's own timestamp. 0 for anything else. */
function toTimestampMs(value: unknown): number {
  const { toDate } = toFields(value);
  const date = typeof toDate === "function" ? toDate.call(value) : value;
  if (typeof date !== "string" && !(date instanceof Date)) return 0;
  return new Date(date).getTime() || 0;
}

/** How well the buyer is known: who it is counts most, then the name, then how to reach them. */
function getSaleCustomerCompleteness(sale: SaleCopy): number {
  const { id, name, phone, document, email } = toFields(sale.customerSnapshot || sale.customer);
  const isIdentified = !["", "anonymous"].includes(toLowerText(sale.customerId || id).trim());
  const isNamed = !["", "general", "cliente general"].includes(toLowerText(sale.customerName || name).trim());
  return (isIdentified ? 4 : 0) + (isNamed ? 2 : 0) + (phone || document || email ? 1 : 0);
}

const toFields = (value: unknown) => (value ?? {}) as Record<string, unknown>;
