import { workAtOnce } from "../../../core/runtime/slices";
import { mergeMovementAdjustments } from "../../../inventory/movements/movementAdjustments";
import { readInventoryMovementLog } from "../../../inventory/movements/movementLog";
import { buildInventoryMovementRows } from "../../../inventory/movements/movementRows";
import { useCollections } from "../../state/collections";
import { useSession } from "../../state/session";
import { getStoreOrders, getStoreSales } from "../../state/storeRecords";

/** What was added and corrected by hand on this device. */
export const readMovementLog = () => readInventoryMovementLog(useSession.getState().activeStoreId);

/** How much more of each product there is after all that the movement report tells, with what the devices have noted. */
export function sumMovements(noted: readonly object[]): Record<string, number> {
  const { activeStoreId: storeId } = useSession.getState();
  const { inventory, orders, sales, supplier_purchases: purchases } = useCollections.getState();
  const records = { purchases, orders: getStoreOrders(orders, storeId), sales: getStoreSales(sales, storeId) };
  const adjustments = mergeMovementAdjustments(noted, [], inventory);
  const sums: Record<string, number> = {};
  for (const { productId, signedQuantity } of workAtOnce(buildInventoryMovementRows({ ...records, adjustments }))) {
    sums[productId] = (sums[productId] ?? 0) + signedQuantity;
  }
  return sums;
}
