/*
 * Brings a restored credit and its order back to the cloud in one transaction, so that both are
 * written or neither. Each record is written only where the cloud has none; the outcomes then tell
 * the device which fields the cloud holds.
 */
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { dropRecordStamps } from "../../local-first/recordStamps";
import type { OutboxHandler } from "../../local-first/sync/outboxHandlerTable";
import { confirmRecords, prepareCloudRecord, type RecordOutcome } from "../../local-first/sync/recordOutcome";

type Returning = Pick<RecordOutcome, "collection" | "record">;

/** Adds to the cloud what it lacks of a restored credit. What another device has sent before stays. */
export const syncRestoredCredit: OutboxHandler = async (operation, session) => {
  const { layaway, order } = operation.payload as Record<"layaway" | "order", RecordOutcome["record"] | null>;
  // Either record may be missing from the payload, and is then left out of the reads, writes and
  // outcomes alike.
  const returning: Returning[] = [
    ...(layaway ? [{ collection: "layaways", record: layaway } as const] : []),
    ...(order ? [{ collection: "orders", record: order } as const] : []),
  ];
  const { firestore } = ownerDoc(session.ownerUid, "layaways", operation.entityId);
  const outcomes = await awaitCloudWrite(() =>
    runCloudTransaction(firestore, async (transaction) => {
      const places = returning.map(({ collection, record }) => ownerDoc(session.ownerUid, collection, record.id));
      // All reads come before the first write, as Firestore transactions require. The copies keep
      // the order of the records, so one index fits both lists.
      const copies = await Promise.all(places.map((place) => transaction.get(place)));
      return returning.map((each, index): RecordOutcome => {
        const known = copies[index]?.data();
        const place = places[index];
        // A record that exists is reported with the cloud's fields, so sending the operation again
        // overwrites nothing.
        if (known || !place) return { ...each, cloudFields: known };
        const document = prepareCloudRecord(operation, dropRecordStamps(each.record));
        transaction.set(place, document);
        return { ...each, cloudFields: { updatedAt: document.updatedAt } };
      });
    }),
  );
  await confirmRecords(session, operation, outcomes);
  session.noteCloudChange(["layaways", "orders"], "outbox-layaway-restored");
  return { summary: { layawayId: operation.entityId, orderId: order?.id ?? "" } };
};
