import { listQueuedChanges } from "../../local-first/outboxQueue";

/**
 * Unsent changes of an order, the oldest first, on which a later change builds. Printed tickets don't count, since
 * paper stays as it is, and neither does what the cloud has refused.
 */
export async function listEarlierChangeIds(storeId: string, orderId: string): Promise<string[]> {
  const queue = await listQueuedChanges(storeId);
  return queue
    .filter(({ entityType, operationType }) => entityType === "restaurant_order" && operationType === "update")
    .filter(({ recordIds, status }) => recordIds.includes(orderId) && status !== "conflict")
    .map(({ clientMutationId }) => clientMutationId);
}
