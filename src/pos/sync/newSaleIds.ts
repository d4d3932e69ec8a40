import type { LocalStoreName } from "../../local-first/localDatabaseSchema";
import { writeLocalDb } from "../../local-first/localTransaction";
import { announceOutboxChange, createMutationMark } from "../../local-first/outbox";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";

const RECORD_STORES = ["sales", "orders", "layaways", "finances"] as const;
const WAITING_STORES = ["salesPending", "ordersPending"] as const;

export interface MovedRecord {
  collection: (typeof RECORD_STORES)[number];
  previousId: string;
  record: { id: string };
}

/**
 * For a sale whose id the cloud uses for another one. Its records get new ids, and so does whatever names them and still
 * waits on the device, as a payment or a delivery does: all in one commit.
 */
export async function moveToNewIds(operation: OutboxOperation, takenIds: readonly string[]): Promise<MovedRecord[]> {
  const { clientMutationId, storeId } = operation;
  const mark = createMutationMark();
  // The ids of a sale's other records begin with its own.
  const rename = <Value>(value: Value): Value =>
    JSON.parse(takenIds.reduce((text, id) => text.replaceAll(id, `${id}-${mark}`), JSON.stringify(value)));

  const queue = await listQueuedChanges(storeId);
  const recordIds = queue.find((change) => change.clientMutationId === clientMutationId)?.recordIds ?? [];
  const related = queue.filter((change) => change.recordIds.some((id) => recordIds.includes(id)));
  const storeNames: LocalStoreName[] = ["outbox", ...RECORD_STORES, ...WAITING_STORES];
  const moved = await writeLocalDb(storeNames, async (transaction) => {
    const refused = await transaction.get<OutboxOperation>("outbox", clientMutationId);
    // Another window may have been faster.
    if (refused?.status !== "conflict") return [];
    const move = async <Row extends object>(storeName: LocalStoreName, key: string, change: Partial<Row> = {}) => {
      const stored = await transaction.get<Row>(storeName, key);
      if (!stored) return undefined;
      await transaction.delete(storeName, key);
      const renamed = { ...rename(stored), ...change };
      await transaction.put(storeName, renamed);
      return renamed;
    };
    const again: Partial<OutboxOperation> = { status: "pending", lastError: "" };
    for (const { clientMutationId: key } of related) {
      await move<OutboxOperation>("outbox", key, key === clientMutationId ? again : {});
    }
    const records: MovedRecord[] = [];
    for (const previousId of recordIds) {
      for (const storeName of WAITING_STORES) await move(storeName, previousId);
      for (const collection of RECORD_STORES) {
        const record = await move<MovedRecord["record"]>(collection, previousId);
        if (record) records.push({ collection, previousId, record });
      }
    }
    return records;
  });
  announceOutboxChange();
  return moved;
}
