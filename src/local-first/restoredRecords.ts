import { getLocalStoreNameForCollection, type SyncedCollection } from "../core/backend/collectionSettings";
import { writeLocalDb } from "./localTransaction";
import { announceOutboxChange, createClientMutationId, createOutboxOperation } from "./outbox";
import type { OutboxEntityType, OutboxOperationInput } from "./outboxTypes";
import { prepareRecord } from "./recordCache";
import { isMissingInCloud, markReturning } from "./recordStamps";

/*
 * What came back from a backup, or from the device's history, is only on this device, and stays so until somebody changes
 * it. The change alone would find nothing in the cloud, so the record goes there first, as it was:
 *
 *   restored ──changed──► on its way, with all that belongs to it ──► the change follows
 *
 * It moves no stock: that happened when the record was made. What another device has sent before stays as it is there.
 */

/** How the outbox calls the records that go there as they are. Products bring their stock and photos along, in their own way. */
const ENTITY_TYPES = {
  sales: "sale",
  orders: "order",
  layaways: "layaway",
  finances: "finance",
  shifts: "shift",
  customers: "customer",
  suppliers: "supplier",
  supplier_purchases: "supplier_purchase",
  supplier_payables: "supplier_payable",
  supplier_payments: "supplier_payment",
} as const satisfies Partial<Record<SyncedCollection, OutboxEntityType>>;

export type ReturningCollection = keyof typeof ENTITY_TYPES;
export const returningCollections = Object.keys(ENTITY_TYPES) as ReturningCollection[];

export interface RestoredRecord<Collection = ReturningCollection> {
  collection: Collection;
  record: { id: string };
}

/** Sends a restored record ahead of its first change, with all that belongs to it. True when the cloud lacked some of that. */
export type SendRestored = (collection: ReturningCollection, record: { id: string }) => Promise<boolean>;

type Author = Pick<OutboxOperationInput, "profileId" | "userId">;

/** Sends what the cloud may lack of these records. Returns the records that are on their way now. */
export function sendRestoredRecords(
  restored: readonly RestoredRecord[],
  storeId: string,
  author: Author,
): Promise<RestoredRecord[]> {
  return returnRecords(restored, storeId, author, ({ collection, record }) => {
    const entityType = ENTITY_TYPES[collection];
    return { entityType, operationType: "restore", payload: { [entityType]: record } };
  });
}

/** Does so with changes of another form. */
export async function returnRecords<Returning extends RestoredRecord<SyncedCollection>>(
  restored: readonly Returning[],
  storeId: string,
  author: Author,
  describeChange: (returning: Returning) => Pick<OutboxOperationInput, "entityType" | "operationType" | "payload">,
): Promise<Returning[]> {
  const candidates = restored.filter(({ record }) => record.id);
  if (candidates.length === 0) return [];
  const places = candidates.map(({ collection }) => getLocalStoreNameForCollection(collection));
  const returned = await writeLocalDb([...new Set([...places, "outbox" as const])], async (transaction) => {
    const returning: Returning[] = [];
    for (const known of candidates) {
      const place = getLocalStoreNameForCollection(known.collection);
      const stored = (await transaction.get<Returning["record"]>(place, known.record.id)) ?? known.record;
      // Another window may have sent it meanwhile.
      if (!isMissingInCloud(stored)) continue;
      const clientMutationId = createClientMutationId("restored");
      const record = prepareRecord(place, storeId, markReturning(stored, "restore", clientMutationId));
      const change = describeChange({ ...known, record });
      await transaction.put(place, record);
      await transaction.put(
        "outbox",
        createOutboxOperation({ ...change, ...author, storeId, entityId: record.id, clientMutationId }),
      );
      returning.push({ ...known, record });
    }
    return returning;
  });
  if (returned.length > 0) announceOutboxChange();
  return returned;
}
