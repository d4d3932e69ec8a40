import { getLocalStoreNameForCollection } from "../core/backend/collectionSettings";
import { toFields } from "../core/rules/cloudValues";
import type { CollectionRef } from "../core/rules/storeCollections";
import { giveUpOperation } from "./discardOperation";
import { WAITING_COPIES } from "./localDatabaseSchema";
import { writeInTurns, writeLocalDb } from "./localTransaction";
import { announceOutboxChange } from "./outbox";
import { listQueuedChanges, readOutboxOperations } from "./outboxQueue";
import type { OutboxOperation } from "./outboxTypes";

/** Whether a change is about one of these records itself. Other changes, such as a sale, only carry or name them. */
export function isOwnChange({ entityType, payload }: OutboxOperation, ids: ReadonlySet<unknown>): boolean {
  return ids.has(toFields(payload[entityType]).id);
}

/**
 * Takes records that the cloud has deleted out of the device's copy of their store. A change of them that never got to the
 * cloud is given up: it would bring them back.
 */
export async function forgetDeletedRecords(storeId: string, refs: readonly CollectionRef[]): Promise<void> {
  for (const [collectionName, ids] of groupIds(refs)) {
    const place = getLocalStoreNameForCollection(collectionName);
    // Some collections have no copy on the device.
    const places = place ? [place, WAITING_COPIES[place]] : [];
    for (const storeName of places) {
      if (storeName) await writeInTurns(storeName, ids, (transaction, id) => transaction.delete(storeName, id));
    }
  }
  await giveUpChanges(storeId, new Set(refs.map(({ id }) => id)));
}

async function giveUpChanges(storeId: string, ids: ReadonlySet<string>): Promise<void> {
  const queue = await listQueuedChanges(storeId);
  const naming = queue.filter(({ recordIds }) => recordIds.some((id) => ids.has(id)));
  const changes = await readOutboxOperations(naming.map(({ clientMutationId }) => clientMutationId));
  const ownChanges = changes.filter((change) => isOwnChange(change, ids));
  if (!ownChanges.length) return;
  await writeLocalDb(["outbox"], async (transaction) => {
    for (const change of ownChanges) await giveUpOperation(transaction, change);
  });
  announceOutboxChange();
}

export function groupIds(refs: readonly CollectionRef[]): Map<string, string[]> {
  const groups = new Map<string, string[]>();
  for (const { collectionName, id } of refs) {
    const ids = groups.get(collectionName) ?? [];
    groups.set(collectionName, ids);
    ids.push(id);
  }
  return groups;
}
