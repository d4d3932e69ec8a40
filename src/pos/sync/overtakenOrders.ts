import { isValidDocumentId, toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import { WAITING_COPIES } from "../../local-first/localDatabaseSchema";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { announceOutboxChange } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { CloudCopies } from "../../local-first/sync/cloudCopies";
import { type RecordOutcome, waitsForAnother } from "../../local-first/sync/recordOutcome";

/**
 * An order or a sale that was handed over or cancelled without a network, or store credit that was paid, after another device
 * had done something else with it, or had deleted it.
 */
export function isOvertakenOrder(operation: OutboxOperation): boolean {
  const { status, entityType, operationType } = operation;
  const isOrderStep = ["order", "sale"].includes(entityType) && ["deliver", "cancel"].includes(operationType);
  return status === "conflict" && (isOrderStep || isCreditPayment(operation));
}

const isCreditPayment = ({ entityType, operationType }: OutboxOperation) =>
  entityType === "layaway" && operationType === "payment";

interface TakenOver {
  collection: "orders" | "sales" | "layaways";
  id: string;
  /** Undefined for what the cloud doesn't have, such as the sale of a refused delivery. */
  record: RecordOutcome["record"] | undefined;
}

/**
 * Shows the cloud's order and sale on this device, after somebody has read that another device was first. They can
 * begin anew from there.
 */
export async function takeOverFromCloud(operation: OutboxOperation, ownerUid: string): Promise<TakenOver[]> {
  const { storeId } = operation;
  const cloud = new CloudCopies(ownerUid);
  const reading = listTouched(operation).map(async (place): Promise<TakenOver> => {
    const stored = await cloud.get(place.collection, place.id);
    return { ...place, record: stored && prepareRecord(place.collection, storeId, { ...stored, id: place.id }) };
  });
  const found = await Promise.all(reading);
  const takenOver = await writeLocalDb(
    ["outbox", "orders", "ordersPending", "sales", "salesPending", "layaways"],
    async (transaction) => {
      // Gone for good, and not only discarded: the same order can be cancelled again, under the same id.
      await transaction.delete("outbox", operation.clientMutationId);
      return (await Promise.all(found.map((place) => replaceCopy(transaction, operation, place)))).flat();
    },
  );
  announceOutboxChange();
  return takenOver;
}

/** The records that the change wrote on the device. */
function listTouched(operation: OutboxOperation): Pick<TakenOver, "collection" | "id">[] {
  const { entityType, entityId, payload } = operation;
  const { relatedSale, endedOrder } = toFields(payload.related);
  const isPayment = isCreditPayment(operation);
  const orders = [entityType === "order" ? entityId : "", toFields(endedOrder).id, isPayment ? payload.orderId : ""];
  const sales = [entityType === "sale" ? entityId : "", toFields(relatedSale).id, toFields(payload.appliedSale).id];
  const touched = [
    { collection: "layaways", id: isPayment ? entityId : "" } as const,
    ...orders.map((id) => ({ collection: "orders", id: toText(id) }) as const),
    ...sales.map((id) => ({ collection: "sales", id: toText(id) }) as const),
  ];
  return touched.filter(({ id }) => isValidDocumentId(id));
}

async function replaceCopy(
  transaction: LocalTransaction,
  operation: OutboxOperation,
  place: TakenOver,
): Promise<TakenOver[]> {
  const { collection, id, record } = place;
  const held = await transaction.get<RecordOutcome["record"]>(collection, id);
  // The record has changed again on the device, and that change still waits for its turn.
  if (held && waitsForAnother(held, operation)) return [];
  const waitingCopies = WAITING_COPIES[collection];
  if (waitingCopies) await transaction.delete(waitingCopies, id);
  if (record) await transaction.put(collection, record);
  else await transaction.delete(collection, id);
  return [place];
}
