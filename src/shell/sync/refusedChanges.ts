import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { forgetDeletedMeanwhile } from "../../pos/sync/deletedMeanwhile";
import { takeOverFromCloud } from "../../pos/sync/overtakenOrders";
import { readRefusedStock } from "../loading/refusedStock";
import { showNotification } from "../services/notices";
import { dropRows, showDeviceRows } from "../state/collections";

/** For whoever has read that what they voided was deleted elsewhere: it leaves the lists here too. */
export async function forgetDeleted(operation: OutboxOperation): Promise<void> {
  const collection = await forgetDeletedMeanwhile(operation);
  if (collection) dropRows(collection, operation.storeId, [operation.entityId]);
}

/** For whoever has read that another device was first: the order is here as it is there. */
export async function showOvertakenOrder(operation: OutboxOperation): Promise<void> {
  // Its stock first: the list of what was refused says which products that are.
  const takenOver = await readRefusedStock(operation.storeId)
    .then(() => takeOverFromCloud(operation, getAccountDataOwner()))
    .catch(() => null);
  if (!takenOver) showNotification("La nube no respondió. Vuelve a intentarlo.", "error");
  for (const { collection, id, record } of takenOver ?? []) {
    if (record) showDeviceRows(collection, [record]);
    else dropRows(collection, operation.storeId, [id]);
  }
}
