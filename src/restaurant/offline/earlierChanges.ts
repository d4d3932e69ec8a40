import { listQueuedChanges } from "../../local-first/outboxQueue";

/**
 * What waits for the cloud about an order, the oldest first: a later change was made on top of it. Tickets aren't among it, for
 * what is on paper is so whatever becomes of the rest. Nor is what the cloud has refused.
 */
export async function listEarlierChangeIds(storeId: string, orderId: string): Promise<string[]> {
  const queue = await listQueuedChanges(storeId);
  return queue
    .filter(({ entityType, operationType }) => entityType === "restaurant_order" && operationType === "update")
    .filter(({ recordIds, status }) => recordIds.includes(orderId) && status !== "conflict")
    .map(({ clientMutationId }) => clientMutationId);
}
