import { catalogPaymentClient } from "../../core/backend/backendClients";
import { toCloudTime } from "../../core/backend/cloudTime";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { createInventoryTransactionClient, type InventoryTransactionClient } from "./inventoryTransactionClient";

/** For a change that waited on the device: under its own key the cloud takes it once, however often it is sent. */
export function beginOperationTransaction(
  { storeId, idempotencyKey, createdAtLocal }: OutboxOperation,
  { ownerUid, profileId }: Pick<SyncSession, "ownerUid" | "profileId">,
  source: string,
): InventoryTransactionClient {
  return createInventoryTransactionClient({
    client: catalogPaymentClient,
    ownerUid,
    storeId,
    profileId,
    source,
    idempotencyKey,
    happenedAt: toCloudTime(createdAtLocal),
  });
}
