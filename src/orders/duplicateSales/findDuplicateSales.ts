import { firstText, toLowerText, toText } from "../../core/rules/text";
import { toOwnId } from "../../core/rules/transactionLinks";
import { pickPreferredSaleRecord } from "../../sales/records/saleDeduplication";

/**
 * An earlier way of editing sales left copies: the same sale, and its order, once more under "sale-" and its id.
 *
 * Anybody who sells can choose the id and the number of a sale. An administrator's device, which deletes the copies, would
 * otherwise delete a colleague's: so it leaves alone what has a mark, as all newer sales do, and orders that don't name the
 * sale themselves.
 */
export interface DuplicateSaleGroup<Sale, Order> {
  canonicalSale: Sale;
  duplicateSales: Sale[];
  canonicalOrder: Order | null;
  duplicateOrders: Order[];
  /** Changes to the kept records, so that they name each other and nothing that is gone. */
  salePatch: { orderId: string } | null;
  orderPatch: { saleId: string } | null;
}

interface LinkedSale {
  id: string;
  storeId?: unknown;
  orderNumber?: unknown;
  orderId?: unknown;
  deliveredFromOrderId?: unknown;
  clientMutationId?: unknown;
}

interface LinkedOrder {
  id: string;
  storeId?: unknown;
  orderNumber?: unknown;
  saleId?: unknown;
}

interface StoreLists<Sale, Order> {
  sales: readonly Sale[];
  orders: readonly Order[];
  storeId: string;
}

const getNumber = ({ orderNumber }: { orderNumber?: unknown }) => toLowerText(orderNumber).trim();

export function findDuplicateSaleGroups<Sale extends LinkedSale, Order extends LinkedOrder>({
  sales,
  orders,
  storeId,
}: StoreLists<Sale, Order>): DuplicateSaleGroup<Sale, Order>[] {
  const isOwn = (record: LinkedSale | LinkedOrder) => record.id !== "" && toText(record.storeId).trim() === storeId;
  const copies = new Map<string, Sale[]>();
  for (const sale of sales.filter((sale) => isOwn(sale) && getNumber(sale) && !sale.clientMutationId)) {
    const key = `${toOwnId("sale", sale.id)}::${getNumber(sale)}`;
    copies.set(key, [...(copies.get(key) ?? []), sale]);
  }
  return [...copies.values()].flatMap((group) => {
    if (!hasCopiedId(group.map(({ id }) => id))) return [];
    return describeGroup(group, orders.filter(isOwn)) ?? [];
  });
}

/** Whether one of them is another one's, with "sale-" before it. */
export function hasCopiedId(ids: readonly string[]): boolean {
  const known = new Set(ids);
  return ids.some((id) => id.startsWith("sale-") && known.has(id.slice("sale-".length)));
}

function describeGroup<Sale extends LinkedSale, Order extends LinkedOrder>(
  group: Sale[],
  storeOrders: Order[],
): DuplicateSaleGroup<Sale, Order> | null {
  const canonicalSale = pickPreferredSaleRecord(group);
  if (!canonicalSale) return null;
  const saleIds = group.map(({ id }) => id);
  const namesSale = ({ saleId }: Order) => saleIds.includes(firstText(saleId));
  // Numbers are drawn by chance: another sale's order can have the same one.
  const linkedOrders = storeOrders.filter((order) => getNumber(order) === getNumber(canonicalSale) && namesSale(order));
  const canonicalOrder = pickPreferredSaleRecord(linkedOrders);
  const duplicateOrders = linkedOrders.filter((order) => order !== canonicalOrder);
  const namesDuplicate = duplicateOrders.some(({ id }) => listOrderIds(canonicalSale).includes(id));
  const namesOther = firstText(canonicalOrder?.saleId) !== canonicalSale.id;
  return {
    canonicalSale,
    duplicateSales: group.filter((sale) => sale !== canonicalSale),
    canonicalOrder,
    duplicateOrders,
    salePatch: canonicalOrder && namesDuplicate ? { orderId: canonicalOrder.id } : null,
    orderPatch: canonicalOrder && namesOther ? { saleId: canonicalSale.id } : null,
  };
}

function listOrderIds({ orderId, deliveredFromOrderId }: LinkedSale): string[] {
  return [firstText(orderId), firstText(deliveredFromOrderId)];
}
