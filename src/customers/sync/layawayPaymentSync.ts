import { ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { isValidDocumentId } from "../../core/rules/cloudValues";
import { toAmount } from "../../core/rules/recordAmounts";
import { firstText } from "../../core/rules/text";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { type OutboxHandler, type OutboxHandlers, refuse } from "../../local-first/sync/outboxHandlerTable";
import {
  confirmRecords,
  markRecordsRefused,
  prepareCloudRecord,
  type RecordOutcome,
} from "../../local-first/sync/recordOutcome";
import { requireEarlierChanges, requireTurn } from "../../local-first/sync/requireEarlierChanges";
import { changePayment, type LandedPayment, type PaymentChange } from "../credit/cloudPayments";
import type { LayawayPayment } from "../credit/layawayPayments";

/** A payment of a credit, or its removal, as it waits for the cloud. */
export interface LayawayPaymentPayload {
  action?: "delete";
  layawayId: string;
  /** The id of the order that represents the credit; empty when there is none. */
  orderId: string;
  amount: number;
  payment: LayawayPayment;
  /** Identifies the payment to remove. */
  paymentKey?: string;
  orderStatus?: string;
  /** True when it had been sent before the device kept it, and the answer was lost. */
  mayBeInCloud?: boolean;
  /** The record as the device changed it. */
  appliedLayaway: RecordOutcome["record"];
  appliedOrder: RecordOutcome["record"] | null;
}

/** Reads the credit from the cloud and changes that, since other devices take payments too. */
const syncLayawayPayment: OutboxHandler = async (operation, session) => {
  const change = readChange(operation);
  const { cloudChange, amount, isRemoval } = change;
  const { layawayId } = cloudChange;
  if (!isValidDocumentId(layawayId) || !cloudChange.paymentKey || amount === 0) {
    return refuse("layaway-payment-payload-invalid", { layawayId });
  }
  await requireEarlierChanges(operation, change.orderId);
  // The cloud's balance replaces the device's. If another payment were still waiting, the customer would be asked for
  // it again.
  await requireTurn(operation, layawayId, { operationType: "payment" });
  const { firestore } = ownerDoc(session.ownerUid, "layaways", layawayId);
  const landing = await awaitCloudWrite(() =>
    runCloudTransaction(firestore, (transaction) =>
      changePayment(transaction, session.ownerUid, change.cloudChange, (collection, patch) => {
        const { localFirst } = (collection === "layaways" ? change.appliedLayaway : change.appliedOrder) ?? {};
        return prepareCloudRecord(operation, { ...patch, localFirst });
      }),
    ),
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

type QueuedPayment = ReturnType<typeof readChange>;

function readChange({ payload, entityId, clientMutationId, createdAtLocal }: OutboxOperation) {
  const change = payload as unknown as LayawayPaymentPayload;
  const isRemoval = change.action === "delete";
  const amount = toAmount(change.amount);
  const cloudChange: PaymentChange = {
    layawayId: firstText(change.layawayId, entityId),
    orderId: change.orderId,
    orderStatus: change.orderStatus,
    paymentKey: isRemoval ? firstText(change.paymentKey) : clientMutationId,
    payment: isRemoval ? undefined : { ...change.payment, amount, syncedAt: new Date().toISOString() },
    returnedAt: createdAtLocal,
  };
  return { ...change, amount, isRemoval, cloudChange };
}

function listOutcomes({ appliedLayaway, appliedOrder }: QueuedPayment, landed?: LandedPayment): RecordOutcome[] {
  const { layaway, order } = landed ?? {};
  const outcomes: RecordOutcome[] = [{ collection: "layaways", record: appliedLayaway, cloudCopy: layaway }];
  if (appliedOrder) outcomes.push({ collection: "orders", record: appliedOrder, cloudCopy: order });
  return outcomes;
}
