import { listQueuedChanges } from "../../local-first/outboxQueue";

/**
 * Products whose stock the device has changed and the cloud not yet: its count would bring back what was sold, and take
 * away what came in. Of a change that it refused its count stands, or the product would never again follow the other tills.
 */
export async function listProductsWithWaitingStock(storeId: string): Promise<Set<string>> {
  const queue = await listQueuedChanges(storeId);
  const unsent = queue.filter(({ status }) => status !== "conflict");
  return new Set(unsent.flatMap(({ stockProductIds }) => stockProductIds));
}
