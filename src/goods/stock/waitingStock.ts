import { listQueuedChanges } from "../../local-first/outboxQueue";

/**
 * Products with a change of stock that the cloud doesn't have yet. Its count must not replace the device's: that would
 * bring back what was sold, and take away what came in. After a change that the cloud refused its count does apply, or
 * the product would never follow the other tills again.
 */
export async function listProductsWithWaitingStock(storeId: string): Promise<Set<string>> {
  const queue = await listQueuedChanges(storeId);
  const unsent = queue.filter(({ status }) => status !== "conflict");
  return new Set(unsent.flatMap(({ stockProductIds }) => stockProductIds));
}
