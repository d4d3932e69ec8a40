import type { Fields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import { findPartners, type OrderSourceType, readTransactionLinks } from "../../core/rules/transactionLinks";
import { pickPreferredSaleRecord } from "./saleDeduplication";

interface LinkedRecord {
  id: string;
  storeId?: string;
}

interface LinkedSale extends LinkedRecord {
  saleId?: string;
  /** Only of a record that was opened to be edited. */
  persistedSaleId?: string;
  transactionKind?: string;
}

/** The sale that an order belongs to. */
export function findSaleForOrder<Sale extends LinkedRecord>(
  order: LinkedRecord,
  sales: readonly Sale[],
  storeId: string,
): Sale | null {
  return findPartner("order", order, "sale", sales, storeId);
}

/** The order that a sale came from or brought along. */
export function findOrderForSale<Order extends LinkedRecord>(
  sale: LinkedSale,
  orders: readonly Order[],
  storeId: string,
): Order | null {
  return findPartner("sale", { ...sale, id: getPersistedSaleId(sale) }, "order", orders, storeId);
}

/** Also of an order that nobody has at hand. */
export const getOrderIdOfSale = ({ id, orderId, deliveredFromOrderId }: Fields): string =>
  firstText(orderId, deliveredFromOrderId) || `${toText(id)}-order`;

function findPartner<Row extends LinkedRecord>(
  ownKind: OrderSourceType,
  record: LinkedRecord,
  kind: OrderSourceType,
  records: readonly Row[],
  storeId: string,
): Row | null {
  const links = readTransactionLinks({ sourceType: ownKind, record });
  const ownRecords = records.filter((candidate) => candidate.storeId === storeId);
  return pickPreferredSaleRecord(findPartners(links, kind, ownRecords));
}

/** Under which id the sale is stored that a record stands for. Empty for orders and store credit, which are none. */
export function getPersistedSaleId({ id, transactionKind, persistedSaleId, saleId }: Partial<LinkedSale>): string {
  if (transactionKind === "order" || transactionKind === "layaway") return "";
  const ownId = toText(id).trim();
  const storedId = firstText(persistedSaleId, saleId);
  return storedId && ownId === `sale-${storedId}` ? storedId : ownId;
}
