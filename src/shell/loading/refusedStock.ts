import { listProductsWithWaitingStock } from "../../goods/stock/waitingStock";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { getStoreList, takeOver } from "./collectionReads";

/**
 * Reads the products of sales that the cloud has refused. While such a sale waited, the device kept its own count of them
 * and passed over what other tills did; with that count it would sell what isn't there again.
 */
export async function readRefusedStock(storeId: string): Promise<void> {
  const target = getStoreList("inventory", storeId);
  const refused = (await listQueuedChanges(storeId)).filter(({ status }) => status === "conflict");
  const productIds = new Set(refused.flatMap(({ stockProductIds }) => stockProductIds));

  const askedAt = new Date().toISOString();
  const waitingKeys = await listProductsWithWaitingStock(storeId);
  const cloud = new CloudCopies(target.ownerUid);
  const reading = [...productIds].map(async (id) => {
    const product = await cloud.get("inventory", id);
    return product ? [{ ...product, id }] : [];
  });
  await takeOver({ ...target, options: { askedAt, waitingKeys } }, (await Promise.all(reading)).flat());
}
