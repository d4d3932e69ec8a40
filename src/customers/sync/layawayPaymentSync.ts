import type { DocumentData, Transaction } from "firebase/firestore";
import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText } from "../../core/rules/text";
import { listQueuedChanges } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import {
  confirmRecords,
  markRecordsRefused,
  prepareCloudRecord,
  type RecordOutcome,
} from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges } from "../../local-first/sync/requireEarlierChanges";
import type { SyncSession } from "../../local-first/sync/syncSession";
import { isOrderCancelled } from "../../pos/records/orderStatus";
import {
  addLayawayPayment,
  buildLinkedOrderPatch,
  findLayawayPayment,
  getLayawayRemainingBalance,
  type LayawayBalance,
  type LayawayPayment,
  removeLayawayPayment,
} from "../credit/layawayPayments";

/** A payment of store credit, or its removal, as the device keeps it for the cloud. */
export interface LayawayPaymentPayload {
  action?: "delete";
  layawayId: string;
  /** The order that shows the credit among the others; empty without one. */
  orderId: string;
  amount: number;
  payment: LayawayPayment;
  /** By which the payment to remove is found. */
  paymentKey?: string;
  /** The records as the device changed them. */
  appliedLayaway: RecordOutcome["record"];
  appliedOrder: RecordOutcome["record"] | null;
}

/** Other devices take payments too: what counts is what the cloud holds when this one gets there. */
const syncLayawayPayment: OutboxHandler = async (operation, session) => {
  const change = readChange(operation);
  const { layawayId, amount, isRemoval } = change;
  if (!isValidDocumentId(layawayId) || !change.paymentKey || amount === 0) {
    return refuse("layaway-payment-payload-invalid", { layawayId });
  }
  await requireEarlierChanges(operation);
  await requireEarlierPayments(operation, layawayId);
  const { firestore } = ownerDoc(session.ownerUid, "layaways", layawayId);
  const landing = await awaitCloudWrite(() =>
    runCloudTransaction(firestore, (transaction) => applyChange(transaction, operation, session, change)),
  );
  if ("code" in landing) {
    await markRecordsRefused(session, operation, listOutcomes(change), { reason: landing.code });
    return refuse(landing.code, { layawayId, ...landing.details });
  }
  await confirmRecords(session, operation, listOutcomes(change, landing));
  session.noteCloudChange(
    ["layaways", "orders"],
    isRemoval ? "outbox-layaway-payment-delete" : "outbox-layaway-payment",
  );
  const { orderId, deduplicated } = landing;
  return { summary: { layawayId, orderId, amount, deduplicated, ...(isRemoval && { action: "delete" }) } };
};

export const layawayPaymentOutboxHandlers: OutboxHandlers = { "layaway:payment": syncLayawayPayment };

/**
 * The cloud's balance takes the place of the device's: sent out of turn, a payment would make it forget one that still
 * waits, and somebody would ask for that money again.
 */
async function requireEarlierPayments(
  { storeId, clientMutationId }: OutboxOperation,
  layawayId: string,
): Promise<void> {
  const queue = await listQueuedChanges(storeId);
  const place = queue.findIndex((change) => change.clientMutationId === clientMutationId);
  const isAwaited = queue.some(
    ({ operationType, status, recordIds }, index) =>
      index < place && operationType === "payment" && status !== "conflict" && recordIds.includes(layawayId),
  );
  if (isAwaited) throw new Error("earlier-change-pending");
}

type PaymentChange = ReturnType<typeof readChange>;

function readChange({ payload, entityId, clientMutationId }: OutboxOperation) {
  const change = payload as unknown as LayawayPaymentPayload;
  const isRemoval = change.action === "delete";
  return {
    ...change,
    isRemoval,
    layawayId: firstText(change.layawayId, entityId),
    amount: toAmount(change.amount),
    paymentKey: isRemoval ? firstText(change.paymentKey) : clientMutationId,
  };
}

/** The cloud's copies, whole: while the payment waited here, the device passed over what others changed of them. */
interface Landed {
  layaway: DocumentData;
  order?: DocumentData;
  orderId: string;
  /** The cloud had it: an earlier answer was lost. */
  deduplicated: boolean;
}

interface Refused {
  code: string;
  details?: object;
}

/** Reads and writes in one go, so that no payment gets lost that another device takes at the same moment. */
async function applyChange(
  transaction: Transaction,
  operation: OutboxOperation,
  { ownerUid }: SyncSession,
  change: PaymentChange,
): Promise<Landed | Refused> {
  const layawayDoc = ownerDoc(ownerUid, "layaways", change.layawayId);
  const layaway = (await transaction.get(layawayDoc)).data();
  if (!layaway) return { code: "remote-layaway-missing" };
  const orderId = firstText(change.orderId, layaway.orderId);
  const orderDoc = orderId && ownerDoc(ownerUid, "orders", orderId);
  const order = orderDoc ? (await transaction.get(orderDoc)).data() : undefined;

  const position = findLayawayPayment(layaway, change.paymentKey);
  const isStored = position >= 0;
  if (isStored !== change.isRemoval) return { layaway, order, orderId, deduplicated: true };
  // A payment would bring a credit back to life that was voided meanwhile.
  if (isOrderCancelled(layaway)) return { code: "remote-layaway-canceled" };
  const balance = isStored ? removePayment(layaway, position) : takePayment(layaway, change);
  if ("code" in balance) return balance;

  const { appliedLayaway, appliedOrder } = change;
  const layawayPatch = prepareCloudRecord(operation, { ...balance, localFirst: appliedLayaway.localFirst });
  transaction.update(layawayDoc, { ...layawayPatch });
  const paid = { layaway: { ...layaway, ...layawayPatch }, orderId, deduplicated: false };
  if (!orderDoc || !order) return paid;
  const orderFields = { ...buildLinkedOrderPatch(order, balance), localFirst: appliedOrder?.localFirst };
  const orderPatch = prepareCloudRecord(operation, orderFields);
  transaction.update(orderDoc, { ...orderPatch });
  return { ...paid, order: { ...order, ...orderPatch } };
}

function takePayment(layaway: DocumentData, { payment, amount }: PaymentChange): LayawayBalance | Refused {
  const remoteRemaining = getLayawayRemainingBalance(layaway);
  if (amount > remoteRemaining) return { code: "remote-balance-changed", details: { remoteRemaining } };
  const syncedAt = new Date().toISOString();
  return addLayawayPayment(layaway, { ...payment, syncedAt }, syncedAt);
}

function removePayment(layaway: DocumentData, position: number): LayawayBalance | Refused {
  return removeLayawayPayment(layaway, position, new Date().toISOString()) ?? { code: "remote-payment-invalid" };
}

function listOutcomes({ appliedLayaway, appliedOrder }: PaymentChange, landed?: Landed): RecordOutcome[] {
  const { layaway, order } = landed ?? {};
  const outcomes: RecordOutcome[] = [{ collection: "layaways", record: appliedLayaway, cloudFields: layaway }];
  if (appliedOrder) outcomes.push({ collection: "orders", record: appliedOrder, cloudFields: order });
  return outcomes;
}
