import { type Fields, toFields } from "../../core/rules/cloudValues";
import { STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { firstText } from "../../core/rules/text";
import { type OrderSourceType, toOwnId } from "../../core/rules/transactionLinks";

/** What a store sold, in its three kinds of records. */
export interface StoreHistory {
  orders: readonly Fields[];
  sales: readonly Fields[];
  layaways: readonly Fields[];
}

/** One purchase. Of tens of thousands a dozen are looked at: those become entries. */
export interface HistoryRow {
  sourceType: OrderSourceType;
  record: Fields;
}

/** A purchase as its customer's page shows it, with all that its record holds. */
export interface HistoryEntry extends Fields {
  id: string;
  sourceType: OrderSourceType;
  createdAt: unknown;
  status: string;
}

/**
 * Every purchase once, though an order, its sale and its store credit can all tell of it. It reads the sales of years while
 * somebody waits: so it makes nothing for each of them but its row.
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
    if (isNew(sourceType, record)) rows.push({ sourceType, record });
  };
  for (const order of orders) add("order", order);
  for (const sale of sales) {
    // A table's bill is a visit of its own, whatever order it came from.
    const isBill = Boolean(sale.restaurantMode);
    const isOrders = soldOrders.has(readKey(sale.id)) && !isBill;
    const isNumbered = orderNumbers.has(readKey(sale.orderNumber)) && !(isBill && readKey(sale.restaurantCheckId));
    if (!isOrders && !isNumbered && !credits.has(readKey(sale.layawayId))) add("sale", sale);
  }
  for (const layaway of layaways) if (!orderNumbers.has(readKey(layaway.orderNumber))) add("layaway", layaway);
  return rows;
}

/** Nearly all are texts without blanks around them. */
const readKey = (value: unknown): string => (typeof value === "string" ? value.trim() : firstText(value));

/** Whether a purchase is told of for the first time: by its bill, by its number, or else by its own id. */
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

/** Whom a purchase names: by itself, or by the copy of the customer that it keeps. */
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
