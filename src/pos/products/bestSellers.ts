import type { StoreRow } from "../../core/rules/storeRow";
import { readStored, readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { countSoldUnits } from "../../goods/model/inventoryList";
import type { InventoryProduct } from "../../goods/model/productRecord";

/** More than a counter shows at once: the rest goes by name until the sales are read. */
const KEPT_PRODUCTS = 200;

const getKey = (storeId: string) => `quorvi-pos-best-sellers:${storeId || "store"}`;

/**
 * What sold most by the last time, as if it were one sale. A till lists its products before it has read ten thousands of
 * sales, and in the same order.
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
