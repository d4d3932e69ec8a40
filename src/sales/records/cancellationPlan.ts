import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { isVoid } from "../../core/rules/orderState";
import { toAmount } from "../../core/rules/recordAmounts";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import { findPartners, type OrderSourceType, readTransactionLinks } from "../../core/rules/transactionLinks";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { buildInventoryPlan, type InventoryPlanEntry } from "../../goods/stock/inventoryPlan";
import type { StockLine } from "../../goods/stock/lineMatching";
import { isDispatchStockSettled } from "./inventoryDispatch";
import type { OrderListEntry } from "./orderListEntry";

/** What the page has, voided or not. */
export interface CancellationRecords {
  sales: readonly StoreRow[];
  layaways: readonly StoreRow[];
  activeInventory: readonly InventoryProduct[];
}

export interface CancellationPlan {
  /** The stock as it is once everything has come back. */
  plan: InventoryPlanEntry[];
  itemsToRestore: StockLine[];
  relatedSale: StoreRow | null;
  relatedLayaway: StoreRow | null;
  /**
   * The sale or the store credit was voided before the order, and the stock came back with it, or the credit never took
   * any. Nothing returns a second time.
   */
  isStockReturned: boolean;
  madeToOrderSummary: MadeToOrderSummary;
  /** What was made for the buyer goes back on no shelf. */
  skippedMadeToOrderStockReturn: boolean;
}

/** What voiding a row of the list gives back, and which records go with it. */
export function buildCancellationPlan(entry: OrderListEntry, records: CancellationRecords): CancellationPlan {
  const relatedSale = findRelatedSale(entry, records.sales);
  const relatedLayaway = findRelatedLayaway(entry, records.layaways);
  const isStockReturned = (relatedSale !== null && isVoid(relatedSale)) || relatedLayaway?.stockAdjusted === false;
  const isStockTaken = !isStockReturned && isDispatchStockSettled(entry);
  const itemsToRestore = isStockTaken ? listItems(entry).filter((item) => !isMadeToOrderItem(item, entry)) : [];
  const madeToOrderSummary = summarizeMadeToOrderItems(entry);
  return {
    plan: buildInventoryPlan({ itemsToRestore, activeInventory: records.activeInventory }),
    itemsToRestore,
    relatedSale,
    relatedLayaway,
    isStockReturned,
    madeToOrderSummary,
    skippedMadeToOrderStockReturn: madeToOrderSummary.itemCount > 0,
  };
}

/** The sale that goes with a row of the list, or that the row is. */
export function findRelatedSale(entry: OrderListEntry, sales: readonly StoreRow[]): StoreRow | null {
  return findRelated(entry, "sale", sales);
}

export function findRelatedLayaway(entry: OrderListEntry, layaways: readonly StoreRow[]): StoreRow | null {
  return findRelated(entry, "layaway", layaways);
}

function findRelated(entry: OrderListEntry, sourceType: OrderSourceType, records: readonly StoreRow[]) {
  const links = readTransactionLinks({ sourceType: entry.sourceType, record: entry });
  return findPartners(links, sourceType, records)[0] ?? null;
}

type OrderWithItems = Fields | OrderListEntry;

const listItems = ({ items }: OrderWithItems) => asArray(items).filter(isRecord) as (Fields & StockLine)[];

export interface MadeToOrderSummary {
  items: Fields[];
  itemCount: number;
  quantity: number;
}

export function summarizeMadeToOrderItems(order: OrderWithItems): MadeToOrderSummary {
  const items = listItems(order).filter((item) => isMadeToOrderItem(item, order));
  const quantity = items.reduce((sum, item) => sum + toAmount(item.quantity), 0);
  return { items, itemCount: items.length, quantity };
}

/** Made for this buyer. An order that only says that it is to be made, and not what, means all of it. */
export function isMadeToOrderItem(item: unknown, order: OrderWithItems): boolean {
  if (!isRecord(item)) return false;
  const { enabled, products } = toFields(order.customOrder);
  return (
    Boolean(item.madeToOrder || item.isMadeToOrder || item.productMadeToOrder) ||
    Boolean(item.allowSaleWithoutStock && toAmount(item.backorderQuantity) > 0) ||
    isCustomOrderProductItem(item, order) ||
    (enabled === true && asArray(products).length === 0)
  );
}

/** One of the products that the order says are to be made: by its id, else by its name and that of its variant. */
export function isCustomOrderProductItem(item: Fields, order: OrderWithItems): boolean {
  const itemId = firstText(item.id, item.productId, item.inventoryId, item.productRef);
  const itemName = toKey(item.name);
  return asArray(toFields(order.customOrder).products)
    .map(toFields)
    .some((product) => {
      const productId = firstText(product.id, product.productId, product.inventoryId);
      if (itemId && itemId === productId) return true;
      const variant = readVariantKey(product);
      const isNamed = itemName !== "" && itemName === toKey(product.name || product.productName);
      return isNamed && (variant === "" || variant === readVariantKey(item));
    });
}

const toKey = (name: unknown) => toLowerText(name).trim();
const readVariantKey = ({ variantName, variant }: Fields) => toKey(variantName || toFields(variant).name);

/** For the records: what was made to order was left out on purpose. Null where there was none. */
export function buildMadeToOrderStockReturn({ itemCount, quantity }: MadeToOrderSummary, now: string) {
  if (itemCount === 0) return null;
  return { decision: "skip", returnedToStock: false, itemCount, quantity, decidedAt: now } as const;
}

/** The work that nobody has to do any more; null where there was none. */
export function buildCanceledCustomOrder(order: OrderWithItems, now: string): Fields | null {
  const customOrder = toFields(order.customOrder);
  if (customOrder.enabled !== true) return null;
  return {
    ...customOrder,
    statusId: "canceled",
    statusLabel: "Anulado",
    statusColor: "#dc2626",
    isCompleted: true,
    completedAt: customOrder.completedAt || now,
    updatedAt: now,
  };
}
