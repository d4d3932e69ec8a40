import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { updateLocalDbRecord } from "../../local-first/localDatabase";
import type { LocalFirstRecordState, OutboxOperation } from "../../local-first/outboxTypes";
import { dropPendingMarks, stampRecord } from "../../local-first/recordStamps";
import { getCloudCopies } from "../../local-first/sync/cloudCopies";
import { createSyncedMark, prepareCloudRecord, waitsForAnother } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { leaveOutCountedEdit, noteStockChanges } from "../counts/stockChanges";
import { getMoveTime } from "../stock/operationTransaction";
import { acknowledgeSyncedInventoryRecord } from "./syncedProduct";

/**
 * Changes a product in the cloud, once for each operation, and gives what is there then. `change` says which fields to write:
 * it can be asked again when another device comes in between. Undefined when the product isn't there, or is another store's.
 */
export function updateCloudProduct(
  session: SyncSession,
  operation: OutboxOperation,
  id: string,
  change: (current: InventoryProduct) => ProductPatch | undefined,
): Promise<InventoryProduct | undefined> {
  const reference = ownerDoc(session.ownerUid, "inventory", id);
  return awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const stored = (await transaction.get(reference)).data();
      const current = stored && (dropPendingMarks({ ...stored, id }) as InventoryProduct);
      if (!current || firstText(current.storeId, operation.storeId) !== operation.storeId) return undefined;
      const patch = hasTakenChange(current, operation) ? undefined : change(current);
      if (!patch) return current;
      // A count says itself what it makes of the changes around it.
      const moved = "stockCounts" in patch ? patch : moveStock(current, patch, operation);
      const fields = prepareCloudRecord(operation, { ...moved, localFirst: noteChange(current, operation) });
      transaction.update(reference, { ...fields });
      return { ...current, ...fields };
    }),
  );
}

/** What came in before the shelf was counted lay there already. */
function moveStock(current: InventoryProduct, patch: ProductPatch, operation: OutboxOperation): ProductPatch {
  const happenedAt = getMoveTime(operation);
  const { change, counted } = leaveOutCountedEdit(current, patch, happenedAt);
  return { ...change, ...counted, ...noteStockChanges(current, { ...current, ...change, ...counted }, happenedAt) };
}

/** Undefined when the id belongs to another product. */
export function createCloudProduct(
  session: SyncSession,
  operation: OutboxOperation,
  product: InventoryProduct,
): Promise<InventoryProduct | undefined> {
  const { id, ...fields } = product;
  const reference = ownerDoc(session.ownerUid, "inventory", id);
  return awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const stored = (await transaction.get(reference)).data();
      if (stored) return hasTakenChange(stored, operation) ? ({ ...stored, id } as InventoryProduct) : undefined;
      const created = prepareCloudRecord(operation, { ...fields, localFirst: noteChange(fields, operation) });
      transaction.set(reference, created);
      return { ...created, id };
    }),
  );
}

type MarkedProduct = Pick<InventoryProduct, "localFirst">;

/** Its answer can be lost, and other devices can have changed the product since. */
function hasTakenChange({ localFirst }: MarkedProduct, { clientMutationId }: OutboxOperation): boolean {
  const taken = [localFirst?.clientMutationId, ...(localFirst?.earlierMutationIds ?? [])];
  return taken.includes(clientMutationId);
}

const KEPT_MUTATION_IDS = 10;

function noteChange({ localFirst = {} }: MarkedProduct, operation: OutboxOperation): LocalFirstRecordState {
  const { clientMutationId, profileId } = operation;
  const { clientMutationId: last, earlierMutationIds = [] } = localFirst;
  const earlier = last && last !== clientMutationId ? [last, ...earlierMutationIds] : earlierMutationIds;
  const change = { clientMutationId, profileId, changedAt: getMoveTime(operation) };
  return { ...localFirst, ...change, earlierMutationIds: earlier.slice(0, KEPT_MUTATION_IDS) };
}

/** The device takes over what the cloud has now, and so do the sales that this pass still has to send. */
export async function takeOverCloudProduct(
  session: SyncSession,
  { clientMutationId }: OutboxOperation,
  product: InventoryProduct,
): Promise<void> {
  getCloudCopies(session).keep("inventory", [product]);
  const localFirst = { ...product.localFirst, clientMutationId, ...createSyncedMark() };
  const held = await acknowledgeSyncedInventoryRecord({ ...product, localFirst }, clientMutationId);
  if (held) session.showRecords("inventory", [held]);
}

/** The cloud doesn't have it any more, or has another one under its id. */
export const PRODUCT_REFUSED = "inventory-product-sync-conflict";

/** A person deletes it here too, and until then no sale waits for it. A newer change of it still has its turn. */
export async function markProductRefused(session: SyncSession, operation: OutboxOperation, id: string): Promise<void> {
  const refused = await updateLocalDbRecord<InventoryProduct>("inventory", id, (local) => {
    if (waitsForAnother(local, operation)) return local;
    const mark = { pendingSync: true, status: "conflict", conflictReason: PRODUCT_REFUSED } as const;
    return stampRecord({ ...local, localFirst: { ...local.localFirst, ...mark } });
  });
  if (refused) session.showRecords("inventory", [refused]);
}
