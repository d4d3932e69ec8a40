import { stockClient } from "../../core/backend/backendClients";
import { getCloudTime, toCloudTime } from "../../core/backend/cloudTime";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { readMoveTime } from "../counts/stockChanges";
import { createInventoryTransactionClient, type InventoryTransactionClient } from "./inventoryTransactionClient";

/** Returns when a change that waited on the device moved the stock, by the cloud's clock. */
export const getMoveTime = ({ createdAtLocal }: OutboxOperation) =>
  readMoveTime(toCloudTime(createdAtLocal), getCloudTime());

/**
 * Begins the transaction of a change that waited on the device. Its key makes the cloud apply it once, however often it
 * is sent.
 */
export function beginOperationTransaction(
  operation: OutboxOperation,
  { ownerUid, profileId }: Pick<SyncSession, "ownerUid" | "profileId">,
  source: string,
  happenedAt = getMoveTime(operation),
): InventoryTransactionClient {
  const { storeId, idempotencyKey } = operation;
  return createInventoryTransactionClient({
    client: stockClient,
    ownerUid,
    storeId,
    profileId,
    source,
    idempotencyKey,
    happenedAt,
  });
}
