import type { StoreRecord } from "../../core/rules/accountRecords";
import { toText } from "../../core/rules/text";
import type { MovementRecords } from "../../inventory/movements/movementRows";
import { useCollections } from "../state/collections";
import { getAllStoreSales, getStoreOrders, getStoreRecords } from "../state/storeRecords";
import { readOldOrders } from "./oldOrders";
import { readWholeList } from "./wholeLists";

/** All that a store has sold, ordered and bought, however long ago. Rejects while the device has only some of it. */
export async function readMovementRecords({
  id: storeId,
  financesClosedAt,
}: StoreRecord): Promise<Omit<MovementRecords, "adjustments">> {
  for (const name of ["supplier_purchases", "orders", "sales"] as const) {
    if (!(await readWholeList(name, storeId))) throw new Error(`${name}-incomplete`);
  }
  const { supplier_purchases: purchases, orders, sales } = useCollections.getState();
  return {
    purchases: getStoreRecords(purchases, storeId),
    // A restaurant's dishes leave the stock when they are ordered.
    orders: [...getStoreOrders(orders, storeId), ...(await readOldOrders(storeId))],
    // Voided sales are included, since some of what they took may not have come back.
    sales: getAllStoreSales(sales, storeId),
    booksClosedAt: toText(financesClosedAt),
  };
}
