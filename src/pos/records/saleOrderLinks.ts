import { firstText, toText } from "../../core/rules/text";
import { pickPreferredSaleRecord, stripSaleIdPrefix } from "./saleDeduplication";

interface LinkedRecord {
  id: string;
  storeId?: string;
  orderNumber?: string;
}

interface LinkedSale extends LinkedRecord {
  orderId?: string;
  /** The order that became this sale when it was handed over. */
  deliveredFromOrderId?: string;
  saleId?: string;
  /** Only of a record that was opened to be edited. */
  persistedSaleId?: string;
  transactionKind?: string;
}

interface LinkedOrder extends LinkedRecord {
  saleId?: string;
  sourceId?: string;
}

/** The sale that an order belongs to: by its id, by what the sale says of the order, or by the number that both carry. */
export function findSaleForOrder<Sale extends LinkedSale>(
  order: LinkedOrder,
  sales: readonly Sale[],
  storeId: string,
): Sale | null {
  const ownSales = sales.filter((sale) => sale.storeId === storeId);
  const pick = (wanted: string, read: (sale: Sale) => string) =>
    wanted ? pickPreferredSaleRecord(ownSales.filter((sale) => read(sale) === wanted)) : null;
  const orderId = toText(order.id).trim();
  const isOfOrder = (sale: Sale) =>
    orderId !== "" && [sale.orderId, sale.deliveredFromOrderId].some((id) => toText(id).trim() === orderId);
  return (
    pick(stripSaleIdPrefix(firstText(order.saleId, order.sourceId)), ({ id }) => stripSaleIdPrefix(id)) ??
    ownSales.find(isOfOrder) ??
    pick(toText(order.orderNumber).trim(), ({ orderNumber }) => toText(orderNumber).trim())
  );
}

/** The order that a sale came from or brought along. */
export function findOrderForSale<Order extends LinkedOrder>(
  sale: LinkedSale,
  orders: readonly Order[],
  storeId: string,
): Order | null {
  const ownOrders = orders.filter((order) => order.storeId === storeId);
  const pick = (wanted: string, read: (order: Order) => unknown[]) =>
    wanted ? pickPreferredSaleRecord(ownOrders.filter((order) => read(order).includes(wanted))) : null;
  const orderId = firstText(sale.orderId, sale.deliveredFromOrderId);
  return (
    ownOrders.find(({ id }) => id === orderId) ??
    pick(getPersistedSaleId(sale), ({ saleId, sourceId }) => [saleId, sourceId]) ??
    pick(toText(sale.orderNumber).trim(), ({ orderNumber }) => [orderNumber])
  );
}

/** Under which id the sale is stored that a record stands for. Empty for orders and store credit, which are none. */
export function getPersistedSaleId({ id, transactionKind, persistedSaleId, saleId }: Partial<LinkedSale>): string {
  if (transactionKind === "order" || transactionKind === "layaway") return "";
  const ownId = toText(id).trim();
  const storedId = firstText(persistedSaleId, saleId);
  return storedId && ownId === `sale-${storedId}` ? storedId : ownId;
}
