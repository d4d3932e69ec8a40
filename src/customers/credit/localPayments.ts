import type { StoreRow } from "../../core/rules/storeRow";
import type { LocalTransaction } from "../../local-first/localWork";
import { commitOutboxOperation, createClientMutationId } from "../../local-first/outbox";
import { settleAsSynced } from "../../local-first/outboxStatus";
import type { OutboxOperation, OutboxOperationInput } from "../../local-first/outboxTypes";
import { prepareRecord } from "../../local-first/recordCache";
import { markWaiting } from "../../local-first/recordStamps";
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
import { sendRestoredCredit } from "./restoredCredit";

interface LocalChange {
  storeId: string;
  author: Pick<OutboxOperationInput, "profileId" | "userId">;
  show(collection: "layaways" | "orders", ...records: (StoreRow | null)[]): void;
}

/** What the application around it brings. */
interface LocalPaymentShell {
  /** Says who works where right now. A change that ends in another account isn't shown there. */
  beginLocalChange(): LocalChange;
}

/** Store credit, and the order that shows it among the others. */
interface LayawayRecords {
  layaway: StoreRow;
  relatedOrder: StoreRow | null;
}

interface SavedPayment {
  /** False when the same change was kept before. */
  queued: boolean;
  layaway: StoreRow;
  order: StoreRow | null;
  clientMutationId: string;
}

interface PaymentRemoval extends LayawayRecords {
  removedPayment: LayawayPayment;
  paymentKey: string;
  /** Of an undone payment, what the order was before it. */
  orderStatus?: string;
}

/** What is paid of store credit without a network: on the device at once, and in the cloud as soon as there is one. */
export function createLocalPayments({ beginLocalChange }: LocalPaymentShell) {
  /** Takes a payment without a network. */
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
        // Shown before the cloud turned out to be unreachable.
        if (findLayawayPayment(held, clientMutationId) >= 0) return undefined;
        if (amount > getLayawayRemainingBalance(held)) {
          throw new Error("El abono no puede superar el saldo pendiente.");
        }
        return addLayawayPayment(held, taken, now);
      },
    });
  }

  /**
   * Takes a payment back, also one that was just taken here. One that nobody has begun to send is never sent. The removal goes
   * up all the same: while the payment waited, the device passed over what others changed of the credit, and the answer brings
   * it.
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
  /** What the marks of both records call it. */
  marks: [layaway: string, order: string];
  payload: Pick<LayawayPaymentPayload, "action" | "amount" | "payment" | "paymentKey" | "orderStatus" | "mayBeInCloud">;
  /** Undefined when the record shows it already. */
  change: (held: StoreRow, now: string) => LayawayBalance | undefined;
}

async function saveBalanceChange({ author, show, ...open }: LocalChange, change: BalanceChange): Promise<SavedPayment> {
  const { layaway, relatedOrder, clientMutationId, missingStoreMessage } = change;
  const storeId = layaway.storeId || relatedOrder?.storeId || open.storeId;
  if (!storeId) throw new Error(missingStoreMessage);
  await sendRestoredCredit(change, storeId, author);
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

/** Changes the device's own copies: another window may have taken a payment since the page was drawn. */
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
 * Keeps a payment from being sent, unless it may be in the cloud: whoever has begun to send it can have succeeded, whatever
 * came back. What the cloud refused isn't there.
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
