import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { type OrderSourceType, toOwnId } from "../../core/rules/transactionLinks";
import { STORE_CREDIT_METHOD } from "../../pos/payment/methodNames";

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

/** Every purchase once, though an order, its sale and its store credit can all tell of it. */
export function buildCustomerHistory({ orders, sales, layaways }: StoreHistory): HistoryRow[] {
  const soldOrders = collect(orders, ({ saleId }) => saleId);
  const orderNumbers = collect(orders, ({ orderNumber }) => orderNumber);
  const credits = collect(layaways, ({ id }) => id);
  for (const { layawayId, sourceId } of orders) credits.add(firstText(layawayId, sourceId));
  credits.delete("");

  // A table's bill is a visit of its own, whatever order it came from.
  const isOwnSale = ({ id, orderNumber, layawayId, restaurantMode, restaurantCheckId }: Fields) =>
    (restaurantMode || !soldOrders.has(firstText(id))) &&
    ((restaurantMode && firstText(restaurantCheckId)) || !orderNumbers.has(firstText(orderNumber))) &&
    !credits.has(firstText(layawayId));
  const rows = [
    ...orders.map((record): HistoryRow => ({ sourceType: "order", record })),
    ...sales.filter(isOwnSale).map((record): HistoryRow => ({ sourceType: "sale", record })),
    ...layaways
      .filter(({ orderNumber }) => !orderNumbers.has(firstText(orderNumber)))
      .map((record): HistoryRow => ({ sourceType: "layaway", record })),
  ];
  const seen = new Set<string>();
  return rows.filter((row) => {
    const key = getIdentity(row);
    if (key && seen.has(key)) return false;
    seen.add(key);
    return true;
  });
}

function collect(records: readonly Fields[], read: (record: Fields) => unknown): Set<string> {
  const texts = new Set(records.map((record) => firstText(read(record))));
  texts.delete("");
  return texts;
}

/** By what two records are known as one purchase; empty where nothing says so. */
function getIdentity({ sourceType, record }: HistoryRow): string {
  const id = toOwnId(sourceType, record.id);
  const checkId = record.restaurantMode ? firstText(record.restaurantCheckId) : "";
  if (checkId && id) return `restaurant-check:${checkId}:${id}`;
  const number = firstText(record.orderNumber);
  if (number) return `order-number:${number}`;
  return id && `${sourceType}:${id}`;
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
    ...{ id: `layaway-${id}`, layawayId: id, sourceType, createdAt },
    status: status === "paid" ? "delivered" : status || "pending_payment",
    paymentMethod: firstText(record.paymentMethod) || STORE_CREDIT_METHOD,
  };
}

/** Whom a purchase names: by itself, or by the copy of the customer that it keeps. */
export function readHistoryCustomer({
  customerId,
  customerName,
  customerDocument,
  customerPhone,
  customerSnapshot,
}: Fields) {
  const { id, name, document, phone, isGeneralCustomer } = toFields(customerSnapshot);
  return {
    id: firstText(customerId, id),
    name: firstText(customerName, name),
    document: firstText(customerDocument, document),
    phone: firstText(customerPhone, phone),
    isGeneralCustomer,
  };
}
