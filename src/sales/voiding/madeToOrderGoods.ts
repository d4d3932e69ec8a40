import { type Fields, isRecord, toFields } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { asArray, firstText, toLowerText } from "../../core/rules/text";
import type { StockLine } from "../../goods/stock/lineMatching";

export const listItems = ({ items }: Fields) => asArray(items).filter(isRecord) as (Fields & StockLine)[];

export interface MadeToOrderSummary {
  itemCount: number;
  quantity: number;
}

/** The goods that don't come back to the stock when the order is voided. */
export function summarizeMadeToOrderItems(order: Fields, areSuppliesUnused = false): MadeToOrderSummary {
  const items = listItems(order).filter((item) => staysGone(item, order, areSuppliesUnused));
  const quantity = items.reduce((sum, item) => sum + toAmount(item.quantity), 0);
  return { itemCount: items.length, quantity };
}

/**
 * Of what is made to order, a line says how many units were still to be made: the others lay on the shelf, and come back there.
 * Older lines don't say it, and the supplies of a dish are in the pan: all of that stays gone. Those of a cake that
 * nobody has begun with are still there.
 */
export function staysGone(item: Fields & StockLine, order: Fields, areSuppliesUnused = false): boolean {
  if (areSuppliesUnused && isMadeFromSupplies(item, order)) return false;
  const isFromShelf = item.backorderQuantity !== undefined && !item.componentStockEnabled;
  return !isFromShelf && isMadeToOrderItem(item, order);
}

const isMadeFromSupplies = (item: Fields, order: Fields): boolean =>
  toFields(order.customOrder).enabled === true && Boolean(item.componentStockEnabled) && isMadeToOrderItem(item, order);

/** Whether something is made for this buyer out of the store's own supplies. */
export const takesSupplies = (order: Fields): boolean =>
  listItems(order).some((item) => isMadeFromSupplies(item, order));

/** Whether the work has never left its first step, so that its supplies are still there. */
export function isWorkUntouched({ customOrder }: Fields): boolean {
  const { enabled, statusHistory } = toFields(customOrder);
  return enabled === true && asArray(statusHistory).length === 1;
}

/**
 * Whether the item was made for this buyer. Some orders only say that something is to be made, and not what: then it is
 * everything.
 */
export function isMadeToOrderItem(item: unknown, order: Fields): boolean {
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
function isCustomOrderProductItem(item: Fields, order: Fields): boolean {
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

/** What a cancelled order notes of the goods that were made for its buyer. Null where there were none. */
export function buildMadeToOrderStockReturn({ itemCount, quantity }: MadeToOrderSummary, now: string) {
  if (itemCount === 0) return null;
  return { decision: "skip", returnedToStock: false, itemCount, quantity, decidedAt: now } as const;
}

/** The work that nobody has to do any more; null where there was none. */
export function buildCanceledCustomOrder(order: Fields, now: string): Fields | null {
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
