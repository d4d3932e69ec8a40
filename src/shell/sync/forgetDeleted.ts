import type { OutboxOperation } from "../../local-first/outboxTypes";
import { forgetDeletedMeanwhile } from "../../pos/sync/deletedMeanwhile";
import { dropRows } from "../state/collections";

/** For whoever has read that what they voided was deleted elsewhere: it leaves the lists here too. */
export async function forgetDeleted(operation: OutboxOperation): Promise<void> {
  const collection = await forgetDeletedMeanwhile(operation);
  if (collection) dropRows(collection, operation.storeId, [operation.entityId]);
}
