import { workAtOnce } from "../../../core/runtime/slices";
import { loadAdjustments } from "../../../inventory/movements/loadAdjustments";
import { buildInventoryMovementRows } from "../../../inventory/movements/movementRows";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { getAllStoreSales, getStoreOrders } from "../../state/storeRecords";
import { countStock } from "./shelf";

/**
 * How much lay in each place before all that this device's report of movements tells: the stock of today without what came in,
 * and with what went. What the report missed, or told twice, would seem to have been there from the start.
 */
export async function countOpeningStock(): Promise<Record<string, number>> {
  const { activeStoreId: storeId } = useSession.getState();
  const { inventory: products, orders, sales, supplier_purchases: purchases } = useCollections.getState();
  const { adjustments } = await loadAdjustments({ storeId, dateFrom: "", products });
  const records = { purchases, orders: getStoreOrders(orders, storeId), sales: getAllStoreSales(sales, storeId) };
  const opening = new Map<string, number>();
  const put = (place: string, units: number) => opening.set(place, (opening.get(place) ?? 0) + units);
  for (const [place, stock = 0] of Object.entries(countStock(products))) {
    put(place.startsWith("kitchen") ? place : place.replace(/\/.*/, ""), stock);
  }
  for (const row of workAtOnce(buildInventoryMovementRows({ ...records, adjustments, products }))) {
    const { productId, componentId, signedQuantity, isMadeOfComponents } = row;
    const place = componentId ? `${productId}/${componentId}` : productId;
    if (opening.has(place) && !isMadeOfComponents) put(place, -signedQuantity);
  }
  return Object.fromEntries(opening);
}
