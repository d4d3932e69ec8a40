import type { StoreRecord } from "../../core/rules/accountRecords";
import { toText } from "../../core/rules/text";
import type { MovementRecords } from "../../inventory/movements/movementRows";
import { listCachedRecordsInTurns } from "../../local-first/recordCache";
import { type StoredRecord, useCollections } from "../state/collections";
import { countLeftOut, isLeftOut } from "../state/oldOrders";
import { getAllStoreSales, getStoreOrders, getStoreRecords } from "../state/storeRecords";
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
    orders: [...getStoreOrders(orders, storeId), ...(await listOldOrders(storeId))],
    // Voided sales are included, since some of what they took may not have come back.
    sales: getAllStoreSales(sales, storeId),
    booksClosedAt: toText(financesClosedAt),
  };
}

/** A restaurant's dishes leave the stock when they are ordered, so the report also needs the orders that aren't in memory. */
function listOldOrders(storeId: string): Promise<StoredRecord[]> {
  const isEmpty = countLeftOut("orders", storeId) === 0;
  const keepOld = (order: StoredRecord) => (isLeftOut(order) ? order : undefined);
  return isEmpty ? Promise.resolve([]) : listCachedRecordsInTurns("orders", storeId, keepOld);
}
