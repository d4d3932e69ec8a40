/*
 * Undoes a layaway payment on the device, in one of two ways. A single transaction over the
 * outbox, layaways and orders checks that the payment can still be skipped, and writes the earlier
 * records back. Only when that has succeeded are the outbox change and the records announced. If
 * the check fails, nothing is restored and a removal of the payment is saved instead.
 */
import { toFields } from "../../core/rules/cloudValues";
import type { LayawayPayment } from "../../customers/credit/layawayPayments";
import { getLocalDbRecord } from "../../local-first/localDatabase";
import { writeLocalDb } from "../../local-first/localTransaction";
import type { LocalTransaction } from "../../local-first/localWork";
import { announceOutboxChange } from "../../local-first/outbox";
import type { LocalFirstRecordState, OutboxOperation } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { saveLocalLayawayPaymentRemoval, skipUnsentPayment } from "../localPayments";
import type { StoredRecord } from "../state/collections";
import { beginLocalChange } from "./localChange";

interface PaymentUndo {
  /** The records as they were before the payment. */
  previousLayaway: StoredRecord;
  previousOrder: StoredRecord | null;
  /** The payment's own. */
  clientMutationId: string;
}

interface RestoredRecords {
  layaway: StoredRecord;
  order: StoredRecord | null;
}

/**
 * Takes back a payment that was taken without a network. One that nobody has begun to send is never sent. Any other may
 * have reached the cloud by now, so its removal is sent after it.
 */
export async function undoLocalLayawayPayment(undo: PaymentUndo): Promise<RestoredRecords> {
  const { previousLayaway, previousOrder, clientMutationId } = undo;
  if (!previousLayaway.id) throw new Error("Fiado local invalido para deshacer.");
  const { show, ...open } = beginLocalChange();
  // The layaway's own store goes first, then the order's; the open store counts only when neither
  // names one.
  const storeId = previousLayaway.storeId || previousOrder?.storeId || open.storeId;
  if (!storeId) throw new Error("No hay tienda activa para deshacer el abono.");

  const restored = await writeLocalDb(["outbox", "layaways", "orders"], async (transaction) => {
    const current = await transaction.get<StoredRecord>("layaways", previousLayaway.id);
    // The mark names the record's last local change. If the payment is "m1" and the layaway now
    // carries "m2", putting the old record back would wipe out "m2" as well, so this is false.
    const isLastChange = toFields(current?.localFirst).clientMutationId === clientMutationId;
    // The outbox is touched only once the payment is known to be the last change. Returning
    // undefined is what leads to removePayment below.
    if (!isLastChange || !(await skipUnsentPayment(transaction, clientMutationId))) return undefined;
    const restore = (storeName: "layaways" | "orders", previous: StoredRecord) =>
      restoreRecord(transaction, storeName, { ...previous, storeId }, clientMutationId);
    return {
      layaway: await restore("layaways", previousLayaway),
      order: previousOrder && (await restore("orders", previousOrder)),
    };
  });
  if (!restored) return removePayment(undo);
  announceOutboxChange();
  show("layaways", restored.layaway);
  show("orders", restored.order);
  return restored;
}

async function removePayment({
  previousLayaway,
  previousOrder,
  clientMutationId,
}: PaymentUndo): Promise<RestoredRecords> {
  // The outbox keeps the operation under the payment's clientMutationId, and its payload holds the
  // payment to remove.
  const operation = await getLocalDbRecord<OutboxOperation>("outbox", clientMutationId);
  return saveLocalLayawayPaymentRemoval({
    layaway: previousLayaway,
    relatedOrder: previousOrder,
    removedPayment: operation?.payload.payment as LayawayPayment,
    paymentKey: clientMutationId,
  });
}

/** An earlier change of the record may still wait for its turn: then it keeps that mark. */
async function restoreRecord(
  transaction: LocalTransaction,
  storeName: "layaways" | "orders",
  previous: StoredRecord,
  clientMutationId: string,
): Promise<StoredRecord> {
  const mark: LocalFirstRecordState = toFields(previous.localFirst);
  const earlier = await transaction.get<OutboxOperation>("outbox", mark.clientMutationId ?? "");
  // An operation that isn't found also counts as not synced, so a dirty record keeps its mark in
  // that case too.
  const isWaiting = isLocallyDirtyRecord(previous) && earlier?.status !== "synced";
  const undone: LocalFirstRecordState = {
    ...mark,
    pendingSync: false,
    status: "local_undo",
    operation: storeName === "layaways" ? "payment-undo" : "layaway-payment-undo",
    clientMutationId,
    updatedAtLocal: new Date().toISOString(),
  };
  const restored: StoredRecord = { ...previous, localFirst: isWaiting ? mark : undone };
  const record = prepareRecord(storeName, previous.storeId, restored);
  await transaction.put(storeName, record);
  return record;
}
