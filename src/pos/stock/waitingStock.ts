import { asArray, toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { listWaitingOutboxOperations } from "../../local-first/outbox";
import type { InventoryPlanEntry } from "./inventoryPlan";

/**
 * Products whose stock the device has changed and the cloud not yet: its count would bring back what was sold, and take
 * away what came in. Of a change that it refused its count stands, or the product would never again follow the other tills.
 */
export async function listProductsWithWaitingStock(storeId: string): Promise<Set<string>> {
  const operations = await listWaitingOutboxOperations(storeId);
  const unsent = operations.filter(({ status }) => status !== "conflict");
  const ids = unsent.flatMap(({ payload }) => [
    ...(asArray(payload.inventoryPlan) as InventoryPlanEntry[]).map(({ productId }) => productId),
    ...(asArray(payload.inventoryPatches) as Pick<InventoryProduct, "id">[]).map(({ id }) => id),
  ]);
  return new Set(ids.map(toText));
}
