import type { InventoryProduct } from "../../goods/model/productRecord";
import { sendRestoredProduct } from "../../inventory/sync/restoredProduct";
import { isMissingInCloud } from "../../local-first/recordStamps";
import type { ReturningCollection } from "../../local-first/restoredRecords";
import { settleOutbox } from "../sync/outboxSync";
import { beginLocalChange } from "./localChange";

/*
 * What came back from a backup has to be in the cloud before it is changed there. Without a network it waits here, and so does
 * whoever wants to change it.
 */

export async function onRecordNeededInCloud(collection: ReturningCollection, record: { id: string }): Promise<void> {
  const { storeId, sendRestored } = beginLocalChange();
  if (await sendRestored(collection, record)) await settleOutbox(storeId);
}

export async function onProductNeededInCloud(product: InventoryProduct): Promise<void> {
  if (!isMissingInCloud(product)) return;
  const { storeId, author } = beginLocalChange();
  await sendRestoredProduct(product, storeId, author);
  await settleOutbox(storeId);
}
