import type { StoreRow } from "../../core/rules/storeRow";
import type { LocalTransaction } from "../../local-first/localWork";
import { commitOutboxOperation, createClientMutationId } from "../../local-first/outbox";
import { settleAsSynced } from "../../local-first/outboxStatus";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
import type { SendRestored } from "../../local-first/restoredRecords";
import type { LayawayPaymentPayload } from "../sync/layawayPaymentSync";
import { isLayawayVoided } from "./creditStatus";
import {
  addLayawayPayment,
  buildLinkedOrderPatch,
  findLayawayPayment,
  getLayawayRemainingBalance,
  type LayawayBalance,
  type LayawayPayment,
  removeLayawayPayment,
} from "./layawayPayments";

interface LocalChange {
  storeId: string;
  author: Pick<OutboxOperationInput, "profileId" | "userId">;
  show(collection: "layaways" | "orders", ...records: (StoreRow | null)[]): void;
  sendRestored: SendRestored;
}

/** What the surrounding application provides. */
interface LocalPaymentShell {
  /**
   * Returns who is working where right now. If another account is open when the change is saved, it isn't shown there.
   */
  beginLocalChange(): LocalChange;
}

/** A credit and the order that represents it in the list of orders. */
interface LayawayRecords {
  layaway: StoreRow;
  relatedOrder: StoreRow | null;
}

interface SavedPayment {
  /** False when the same change was saved before. */
  queued: boolean;
  layaway: StoreRow;
  order: StoreRow | null;
  clientMutationId: string;
}

interface PaymentRemoval extends LayawayRecords {
  removedPayment: LayawayPayment;
  paymentKey: string;
  /** The order's state before the payment, to be restored when it is undone. */
  orderStatus?: string;
}

/** Takes payments without a network: they are on the device at once, and reach the cloud later. */
export function createLocalPayments({ beginLocalChange }: LocalPaymentShell) {
  /** Saves a payment on the device. */
  async function saveLocalLayawayPayment({
    layaway,
    relatedOrder,
    payment,
    mayBeInCloud = false,
  }: LayawayRecords & { payment: LayawayPayment; mayBeInCloud?: boolean }): Promise<SavedPayment> {
    if (!layaway.id) throw new Error("Fiado local invalido.");
    const { clientMutationId, amount } = payment;
    const taken = { ...payment, localFirst: true };
    return saveBalanceChange(beginLocalChange(), {
      layaway,
      relatedOrder,
      clientMutationId,
      missingStoreMessage: "No hay tienda activa para guardar el abono.",
      marks: ["payment", "layaway-payment"],
      payload: { amount, payment: taken, mayBeInCloud },
      change(held, now) {
        // The payment was shown while the cloud was being asked, so the record may contain it already.
        if (findLayawayPayment(held, clientMutationId) >= 0) return undefined;
        if (amount > getLayawayRemainingBalance(held)) {
          throw new Error("El abono no puede superar el saldo pendiente.");
        }
        return addLayawayPayment(held, taken, now);
      },
    });
  }

  /**
   * Removes a payment on the device. If it was never sent, it won't be. The removal is sent all the same, because the
   * device ignored others' changes to the credit while the payment waited, and the answer brings them.
   */
  async function saveLocalLayawayPaymentRemoval({
    layaway,
    relatedOrder,
    removedPayment,
    paymentKey,
    orderStatus,
  }: PaymentRemoval): Promise<SavedPayment> {
    if (!layaway.id || !paymentKey) throw new Error("Pago local invalido para eliminar.");
    return saveBalanceChange(beginLocalChange(), {
      layaway,
      relatedOrder,
      clientMutationId: createClientMutationId("layaway-payment-delete"),
      missingStoreMessage: "No hay tienda activa para eliminar el pago.",
      marks: ["payment-delete", "payment-delete"],
      payload: { action: "delete", amount: removedPayment.amount, payment: removedPayment, paymentKey, orderStatus },
      change: (held, now) => removeLayawayPayment(held, findLayawayPayment(held, paymentKey), now),
    });
  }

  return { saveLocalLayawayPayment, saveLocalLayawayPaymentRemoval };
}

interface BalanceChange extends LayawayRecords {
  clientMutationId: string;
  missingStoreMessage: string;
  /** The names of the pending change in the credit and in its order. */
  marks: [layaway: string, order: string];
  payload: Pick<LayawayPaymentPayload, "action" | "amount" | "payment" | "paymentKey" | "orderStatus" | "mayBeInCloud">;
  /** Returns undefined when the record already contains the change. */
  change: (held: StoreRow, now: string) => LayawayBalance | undefined;
}

async function saveBalanceChange(
  { author, show, sendRestored, ...open }: LocalChange,
  change: BalanceChange,
): Promise<SavedPayment> {
  const { layaway, relatedOrder, clientMutationId, missingStoreMessage } = change;
  const storeId = layaway.storeId || relatedOrder?.storeId || open.storeId;
  if (!storeId) throw new Error(missingStoreMessage);
  await sendRestored("layaways", layaway);
  if (relatedOrder) await sendRestored("orders", relatedOrder);
  const entity = { entityType: "layaway", operationType: "payment", entityId: layaway.id } as const;
  const { operation, deduplicated } = await commitOutboxOperation(
    { ...entity, ...author, clientMutationId, storeId },
    ["layaways", "orders"],
    (transaction) => changeRecords(transaction, storeId, change),
  );
  const kept = operation.payload as { appliedLayaway: StoreRow; appliedOrder: StoreRow | null };
  show("layaways", kept.appliedLayaway);
  show("orders", kept.appliedOrder);
  return { queued: !deduplicated, layaway: kept.appliedLayaway, order: kept.appliedOrder, clientMutationId };
}

/** Changes the stored records rather than those on the page: another window may have taken a payment meanwhile. */
async function changeRecords(
  transaction: LocalTransaction,
  storeId: string,
  { layaway, relatedOrder, clientMutationId, marks, payload, change }: BalanceChange,
): Promise<LayawayPaymentPayload> {
  const keep = async (storeName: "layaways" | "orders", record: StoreRow, mark: string) => {
    const kept = prepareRecord(storeName, storeId, markWaiting(record, mark, clientMutationId));
    await transaction.put(storeName, kept);
    return kept;
  };
  if (payload.paymentKey) await skipUnsentPayment(transaction, payload.paymentKey);
  const held = (await transaction.get<StoreRow>("layaways", layaway.id)) ?? layaway;
  const order = relatedOrder && ((await transaction.get<StoreRow>("orders", relatedOrder.id)) ?? relatedOrder);
  if (isLayawayVoided(held.status, order?.status)) throw new Error("El fiado está anulado.");
  const balance = change(held, new Date().toISOString());
  const appliedLayaway = await keep("layaways", { ...held, ...balance }, marks[0]);
  if (!order) return { ...payload, layawayId: layaway.id, orderId: "", appliedLayaway, appliedOrder: null };
  const orderPatch = balance && buildLinkedOrderPatch(order, balance, payload.orderStatus);
  const appliedOrder = await keep("orders", { ...order, ...orderPatch }, marks[1]);
  return { ...payload, layawayId: layaway.id, orderId: order.id, appliedLayaway, appliedOrder };
}

/**
 * Keeps an unsent payment from being sent. Not if sending has begun, since it may have succeeded whatever the answer
 * was. What the cloud refused isn't there.
 */
async function skipUnsentPayment(transaction: LocalTransaction, clientMutationId: string): Promise<void> {
  const payment = await transaction.get<OutboxOperation>("outbox", clientMutationId);
  if (!payment) return;
  const isWaiting = payment.status === "pending" && payment.retryCount === 0 && payment.payload.mayBeInCloud !== true;
  const isUnsent = payment.status === "conflict" || isWaiting;
  if (!isUnsent) return;
  const remoteResult = { skipped: true, reason: "undone-before-sync" };
  await transaction.put("outbox", settleAsSynced(payment, { remoteResult }));
}
