import type { Fields } from "../../core/rules/cloudValues";
import { firstText, toText } from "../../core/rules/text";
import {
  findPartners,
  type OrderSourceType,
  readTransactionLinks,
  type TransactionLinks,
  toOwnId,
} from "../../core/rules/transactionLinks";
import { pickPreferredSaleRecord } from "./saleDeduplication";

interface LinkedRecord {
  id: string;
  storeId?: string;
}

interface LinkedSale extends LinkedRecord {
  saleId?: string;
  /** Set only while a stored record is being edited. */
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

/** The order's id, even if the order itself isn't at hand. */
export const getOrderIdOfSale = ({ id, orderId, deliveredFromOrderId }: Fields): string =>
  firstText(orderId, deliveredFromOrderId) || `${toText(id)}-order`;

/*
 * Whoever sells can write a sale that names any order, and an order that names any sale. So one that is named counts as the
 * other's own only if it says so itself, by its id or by the one that it names. Of sales, the number is often enough as well.
 * `saleOrderPairs.test.ts` lists what each rule says of the same pairs, and why.
 */

/** Whether an order that a sale names is its own: else a colleague's would be changed, or end, together with the sale. */
export function isOrderOfSale(order: Fields, sale: Fields): boolean {
  const saleId = toOwnId("sale", sale.id);
  const named = toOwnId("sale", order.saleId);
  return named === "" ? order.id === getOrderIdOfSale({ id: saleId }) : named === saleId;
}

/** Whether a sale was made of this order, or brought it along. */
export const isMadeOfOrder = (sale: Fields, orderId: string): boolean => getOrderIdOfSale(sale) === orderId;

/**
 * Whether a sale that an order names can be its own: else the order's money would be in no books. Old sales, and those of a
 * table that ordered several times, only have its number.
 */
export function isSaleOfOrder(sale: object, order: object): boolean {
  const read = (sourceType: OrderSourceType, record: object) => readTransactionLinks({ sourceType, record });
  return areSaleAndOrder(read("sale", sale), read("order", order));
}

/** The same for links that are read already. */
export function areSaleAndOrder(sale: TransactionLinks, order: TransactionLinks): boolean {
  if (isMadeOfOrder({ id: sale.id, orderId: sale.partners.order }, order.id)) return true;
  return sale.number === "" || order.number === "" || sale.number === order.number;
}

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

/** The id of the stored sale that a record stands for. Empty for orders and store credit, which aren't sales. */
export function getPersistedSaleId({ id, transactionKind, persistedSaleId, saleId }: Partial<LinkedSale>): string {
  if (transactionKind === "order" || transactionKind === "layaway") return "";
  const ownId = toText(id).trim();
  const storedId = firstText(persistedSaleId, saleId);
  return storedId && ownId === `sale-${storedId}` ? storedId : ownId;
}
