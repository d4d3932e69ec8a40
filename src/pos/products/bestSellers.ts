import type { StoreRow } from "../../core/rules/storeRow";
import { readStored, readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { countSoldUnits } from "../../goods/model/inventoryList";
import type { InventoryProduct } from "../../goods/model/productRecord";

/** More than a counter shows at once: the rest goes by name until the sales are read. */
const KEPT_PRODUCTS = 200;

const getKey = (storeId: string) => `quorvi-pos-best-sellers:${storeId || "store"}`;

/**
 * The best sellers as they were last counted, in the form of a single sale. So a till lists its products in the right
 * order before it has read tens of thousands of sales.
 */
export function readBestSellers(storeId: string): readonly StoreRow[] {
  const items = readStoredJson(getKey(storeId));
  return Array.isArray(items) ? [{ id: "best-sellers", items }] : [];
}

/** The products as they are sorted for sale: those that sell most come first. */
export function keepBestSellers(
  storeId: string,
  products: readonly InventoryProduct[],
  sales: readonly StoreRow[],
): void {
  const soldUnits = countSoldUnits(sales);
  const items = products
    .slice(0, KEPT_PRODUCTS)
    .map(({ id }) => ({ productId: id, quantity: soldUnits.get(id) ?? 0 }))
    .filter(({ quantity }) => quantity > 0);
  const text = JSON.stringify(items);
  // Products can be read after the sales.
  if (items.length > 0 && text !== readStored(getKey(storeId))) writeStored(getKey(storeId), text);
}
