import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { changeOutboxOperation } from "../../local-first/outboxStatus";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { takeOverFromCloud } from "../../pos/sync/overtakenOrders";
import { readRefusedStock } from "../loading/refusedStock";
import { showNotification } from "../services/notices";
import { dropRows, showDeviceRows } from "../state/collections";
import { syncLocalOutboxNow } from "./outboxSync";

/** Takes over the cloud's order, or its deletion, after somebody has read that another device was first. */
export async function showOvertakenOrder(operation: OutboxOperation): Promise<void> {
  // The stock comes first, since the list of refused changes says which products are concerned.
  const takenOver = await readRefusedStock(operation.storeId)
    .then(() => takeOverFromCloud(operation, getAccountDataOwner()))
    .catch(() => null);
  if (!takenOver) showNotification("La nube no respondió. Vuelve a intentarlo.", "error");
  for (const { collection, id, record } of takenOver ?? []) {
    if (record) showDeviceRows(collection, [record]);
    else dropRows(collection, operation.storeId, [id]);
  }
}

/**
 * Sends a refused change again. What prevented it may be gone: stock came in, or a newer Quorvi can send it. The cloud
 * checks it anew.
 */
export async function sendRefusedAgain({ clientMutationId }: OutboxOperation): Promise<void> {
  await changeOutboxOperation(clientMutationId, (stored) =>
    stored.status === "conflict" ? { ...stored, status: "pending", lastError: "", requiresManualReview: false } : null,
  );
  syncLocalOutboxNow();
}
