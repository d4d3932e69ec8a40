import { isVoid } from "../../core/rules/orderState";
import { firstText, toText } from "../../core/rules/text";
import type { LocalTransaction } from "../localWork";
import { LOCAL_SUMMARIES_STORE_NAME, type SummaryRecord } from "./summaryIdentity";
import { getNoteKey, type UncountedChange } from "./uncountedChanges";

/*
 * An order that became a sale earns nothing, since the sale does. Once that sale is void, the order can still go on: its
 * parcel is on its way, or it was paid at the buyer's door. Then it counts alone, as if it had never become a sale.
 */

const getSaleId = ({ saleId, originalSaleId }: SummaryRecord) => firstText(saleId, originalSaleId);

export const countAlone = (order: SummaryRecord): SummaryRecord => ({ ...order, saleId: "", originalSaleId: "" });

/** The ids of the orders that count alone. */
export function listOrdersAlone(sales: readonly SummaryRecord[], orders: readonly SummaryRecord[]): Set<string> {
  const voidSaleIds = new Set(sales.filter(isVoid).map(({ id }) => id));
  const isAlone = (order: SummaryRecord) => voidSaleIds.has(getSaleId(order)) && !isVoid(order);
  return new Set(orders.filter(isAlone).map(({ id }) => toText(id)));
}

/** Whether the change can make an order count alone, or no longer. To know it takes the sales and the orders. */
export const concernsPartner = ({ storeName, counted, record }: UncountedChange): boolean =>
  [counted, record].some((row) => {
    if (!row || storeName === "finances") return false;
    return storeName === "sales" ? isVoid(row) : getSaleId(row) !== "";
  });

/** Which order a sale came from or brought along. */
export type GetOrderIdOfSale = (sale: SummaryRecord) => string;

/**
 * The changes as they count, and those of orders whose sale has changed. The set tells which orders counted alone until
 * now, and afterwards which do by then.
 */
export async function followPartners(
  transaction: LocalTransaction,
  changes: readonly UncountedChange[],
  aloneIds: Set<string>,
  getOrderIdOfSale: GetOrderIdOfSale,
): Promise<UncountedChange[]> {
  const followed: UncountedChange[] = [];
  for (const change of changes) {
    if (change.storeName === "orders") followed.push(await followSale(transaction, change, aloneIds));
    else followed.push(change);
    if (change.storeName !== "sales" || !concernsPartner(change)) continue;
    const id = getOrderIdOfSale({ ...change.counted, ...change.record, id: change.id });
    const order = await transaction.get<SummaryRecord>("orders", id);
    const key = getNoteKey("orders", id);
    // One that has changed as well has its own note, which asks for the sale.
    if (!order || getSaleId(order) !== change.id || (await transaction.get(LOCAL_SUMMARIES_STORE_NAME, key))) continue;
    const { storeId } = change;
    const unchanged = { key, storeId, storeName: "orders", id, counted: order, record: order } as const;
    followed.push(await followSale(transaction, unchanged, aloneIds));
  }
  return followed;
}

async function followSale(
  transaction: LocalTransaction,
  { counted, record, ...order }: UncountedChange,
  aloneIds: Set<string>,
): Promise<UncountedChange> {
  const saleId = record && !isVoid(record) ? getSaleId(record) : "";
  const sale = saleId ? await transaction.get<SummaryRecord>("sales", saleId) : undefined;
  const wasAlone = aloneIds.has(order.id);
  const isAlone = sale !== undefined && isVoid(sale);
  if (isAlone) aloneIds.add(order.id);
  else aloneIds.delete(order.id);
  return {
    ...order,
    ...(counted && { counted: wasAlone ? countAlone(counted) : counted }),
    ...(record && { record: isAlone ? countAlone(record) : record }),
  };
}
