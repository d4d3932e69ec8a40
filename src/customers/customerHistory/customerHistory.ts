import { type Fields, toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { isVoid } from "../../core/rules/orderState";
import { firstText } from "../../core/rules/text";
import { type OrderSourceType, toOwnId } from "../../core/rules/transactionLinks";

/** The three kinds of records that hold a store's sales. */
export interface StoreHistory {
  orders: readonly Fields[];
  sales: readonly Fields[];
  layaways: readonly Fields[];
}

/** One purchase, in as little memory as possible: of tens of thousands only a dozen are shown. */
export interface HistoryRow {
  sourceType: OrderSourceType;
  record: Fields;
}

/** A purchase as the customer's page shows it, with all fields of its record. */
export interface HistoryEntry extends Fields {
  id: string;
  sourceType: OrderSourceType;
  createdAt: unknown;
  status: string;
}

/**
 * Lists every purchase once, although an order, its sale and its credit can all stand for the same one, and none that was
 * called off or came back. Creates nothing but one row for each, since it reads years of sales while somebody waits.
 */
export function buildCustomerHistory({ orders, sales, layaways }: StoreHistory): HistoryRow[] {
  const soldOrders = new Set(orders.map(({ saleId }) => readKey(saleId)));
  const orderNumbers = new Set(orders.map(({ orderNumber }) => readKey(orderNumber)));
  const credits = new Set(layaways.map(({ id }) => readKey(id)));
  for (const { layawayId, sourceId } of orders) credits.add(readKey(layawayId) || readKey(sourceId));
  for (const known of [soldOrders, orderNumbers, credits]) known.delete("");

  const rows: HistoryRow[] = [];
  const isNew = createTwinCheck();
  const add = (sourceType: OrderSourceType, record: Fields) => {
    if (isNew(sourceType, record) && !isVoid(record)) rows.push({ sourceType, record });
  };
  for (const order of orders) add("order", order);
  for (const sale of sales) {
    // A table's bill is a visit of its own, even if it belongs to an order.
    const isBill = Boolean(sale.restaurantMode);
    const isOrders = soldOrders.has(readKey(sale.id)) && !isBill;
    const isNumbered = orderNumbers.has(readKey(sale.orderNumber)) && !(isBill && readKey(sale.restaurantCheckId));
    if (!isOrders && !isNumbered && !credits.has(readKey(sale.layawayId))) add("sale", sale);
  }
  for (const layaway of layaways) if (!orderNumbers.has(readKey(layaway.orderNumber))) add("layaway", layaway);
  return rows;
}

/** The quick way for the usual case, a text without spaces around it. */
const readKey = (value: unknown): string => (typeof value === "string" ? value.trim() : firstText(value));

/** Returns a function that tells whether a purchase appears for the first time, by its bill, its number or its id. */
function createTwinCheck(): (sourceType: OrderSourceType, record: Fields) => boolean {
  const numbers = new Set<string>();
  const others = new Set<string>();
  const isFirst = (seen: Set<string>, key: string) => {
    const count = seen.size;
    return seen.add(key).size > count;
  };
  return (sourceType, record) => {
    const checkId = record.restaurantMode ? readKey(record.restaurantCheckId) : "";
    const number = readKey(record.orderNumber);
    if (number && !checkId) return isFirst(numbers, number);
    const id = toOwnId(sourceType, record.id);
    if (checkId && id) return isFirst(others, `${checkId}:${id}`);
    if (number) return isFirst(numbers, number);
    return !id || isFirst(others, `${sourceType}:${id}`);
  };
}

export function toHistoryEntry({ sourceType, record }: HistoryRow): HistoryEntry {
  const id = firstText(record.id);
  const createdAt = record.createdAt || record.date;
  const status = firstText(record.status);
  if (sourceType === "order") return { ...record, id, sourceType, createdAt, status };
  if (sourceType === "sale") {
    return { ...record, id: `sale-${id}`, saleId: id, sourceType, createdAt, status: status || "delivered" };
  }
  return {
    ...record,
    id: `layaway-${id}`,
    layawayId: id,
    sourceType,
    createdAt,
    status: status === "paid" ? "delivered" : status || "pending_payment",
    paymentMethod: firstText(record.paymentMethod) || STORE_CREDIT_METHOD,
  };
}

/** The customer that a purchase names, directly or in its copy of the customer. */
export function readHistoryCustomer(record: Fields) {
  const snapshot = record.customerSnapshot ? toFields(record.customerSnapshot) : NOBODY;
  return {
    id: readKey(record.customerId) || readKey(snapshot.id),
    name: readKey(record.customerName) || readKey(snapshot.name),
    document: readKey(record.customerDocument) || readKey(snapshot.document),
    phone: readKey(record.customerPhone) || readKey(snapshot.phone),
    isGeneralCustomer: snapshot.isGeneralCustomer,
  };
}

const NOBODY: Fields = {};
