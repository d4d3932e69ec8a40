import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { firstText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch } from "../../goods/model/productRecord";
import { updateLocalDbRecord } from "../../local-first/localDatabase";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { dropPendingMarks, stampRecord } from "../../local-first/recordStamps";
import { isChangeTaken, noteTakenChange, toNotedChange } from "../../local-first/sync/changeNotes";
import { getCloudCopies } from "../../local-first/sync/cloudCopies";
import { type OutboxHandlerResult, refuse } from "../../local-first/sync/outboxHandlerTable";
import { createSyncedMark, prepareCloudRecord, waitsForAnother } from "../../local-first/sync/recordOutcome";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { getMoveTime } from "../stock/operationTransaction";
import { acknowledgeSyncedInventoryRecord } from "./syncedProduct";
import { hasTakenChange, noteChange, type TakenChange, takeChange } from "./takenChange";

/**
 * Changes a product in the cloud, once for each operation, and returns it as it is afterwards. `change` returns the
 * fields to write, and is called again if another device writes in between. Returns undefined if the product isn't
 * there, or belongs to another store.
 */
export function updateCloudProduct(
  session: SyncSession,
  operation: OutboxOperation,
  id: string,
  change: (current: InventoryProduct) => ProductPatch | undefined,
): Promise<InventoryProduct | undefined> {
  const taken = toNotedChange(session, operation, id);
  const reference = ownerDoc(session.ownerUid, "inventory", id);
  return awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const [document, isTaken] = await Promise.all([transaction.get(reference), isChangeTaken(transaction, taken)]);
      const stored = document.data();
      const current = stored && (dropPendingMarks({ ...stored, id }) as InventoryProduct);
      if (!current || firstText(current.storeId, operation.storeId) !== operation.storeId) return undefined;
      const patch = isTaken || hasTakenChange(current, operation) ? undefined : change(current);
      if (!patch) return current;
      noteTakenChange(transaction, taken);
      const fields = prepareCloudRecord(operation, takeChange(current, patch, describeChange(operation)));
      transaction.update(reference, { ...fields });
      return { ...current, ...fields };
    }),
  );
}

/** Returns undefined if the id belongs to another product, or if somebody has deleted this one since it was created. */
export function createCloudProduct(
  session: SyncSession,
  operation: OutboxOperation,
  product: InventoryProduct,
): Promise<InventoryProduct | undefined> {
  const { id, ...fields } = product;
  const change = toNotedChange(session, operation, id);
  const reference = ownerDoc(session.ownerUid, "inventory", id);
  return awaitCloudWrite(() =>
    runCloudTransaction(reference.firestore, async (transaction) => {
      const [document, isTaken] = await Promise.all([transaction.get(reference), isChangeTaken(transaction, change)]);
      const stored = document.data();
      if (stored && (isTaken || hasTakenChange(stored, operation))) return { ...stored, id } as InventoryProduct;
      if (stored || isTaken) return undefined;
      noteTakenChange(transaction, change);
      const created = prepareCloudRecord(operation, {
        ...fields,
        localFirst: noteChange(fields, describeChange(operation)),
      });
      transaction.set(reference, created);
      return { ...created, id };
    }),
  );
}

const describeChange = (operation: OutboxOperation): TakenChange => ({
  clientMutationId: operation.clientMutationId,
  profileId: operation.profileId,
  happenedAt: getMoveTime(operation),
});

/** Gives the cloud's current copy to the device, and to the sales that this pass still has to send. */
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

/** The cloud no longer has the product, or has another one under its id. */
const PRODUCT_REFUSED = "inventory-product-sync-conflict";

/**
 * Marks a product on the device that the cloud has refused. A person has to delete it here too, and until then no sale
 * waits for it. If a newer change of the product is waiting, that one is still tried.
 */
export async function markProductRefused(session: SyncSession, operation: OutboxOperation, id: string): Promise<void> {
  const refused = await updateLocalDbRecord<InventoryProduct>("inventory", id, (local) => {
    if (waitsForAnother(local, operation)) return local;
    const mark = { pendingSync: true, status: "conflict", conflictReason: PRODUCT_REFUSED } as const;
    return stampRecord({ ...local, localFirst: { ...local.localFirst, ...mark } });
  });
  if (refused) session.showRecords("inventory", [refused]);
}

export async function refuseProduct(
  session: SyncSession,
  operation: OutboxOperation,
  id: string,
): Promise<OutboxHandlerResult> {
  await markProductRefused(session, operation, id);
  return refuse(PRODUCT_REFUSED, { productId: id });
}
