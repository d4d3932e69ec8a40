import type { DocumentData, Transaction } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { accountDoc, ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { firstText } from "../../core/rules/text";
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

/** A payment to take, or one to take back. */
export interface PaymentChange {
  layawayId: string;
  /** The order that shows the credit among the others. Where it is empty, the credit names it. */
  orderId: string;
  /** By which the payment is found, wherever it stands by then. */
  paymentKey: string;
  /** Missing where the stored one is to be removed. */
  payment?: LayawayPayment;
  /** Of an undone payment, what the order was before it. */
  orderStatus?: string;
}

/** The cloud's copies, whole: others may have changed more of them. */
export interface LandedPayment {
  layaway: DocumentData;
  order?: DocumentData;
  orderId: string;
  /** The cloud had it: an earlier answer was lost. */
  deduplicated: boolean;
}

interface RefusedPayment {
  code: string;
  details?: object;
}

/** Adds to a change what the cloud's copy is to say besides. */
type Complete = (collection: "layaways" | "orders", patch: object) => object;

/**
 * Reads and writes in one go, so that no payment gets lost that another device takes at the same moment: what counts is what
 * the cloud holds by then.
 */
export async function changePayment(
  transaction: Transaction,
  ownerUid: string,
  { layawayId, paymentKey, payment, orderStatus, ...change }: PaymentChange,
  complete: Complete,
): Promise<LandedPayment | RefusedPayment> {
  const layawayDoc = ownerDoc(ownerUid, "layaways", layawayId);
  const layaway = (await transaction.get(layawayDoc)).data();
  if (!layaway) return { code: "remote-layaway-missing" };
  const orderId = firstText(change.orderId, layaway.orderId);
  const orderDoc = orderId && ownerDoc(ownerUid, "orders", orderId);
  const order = orderDoc ? (await transaction.get(orderDoc)).data() : undefined;

  const position = findLayawayPayment(layaway, paymentKey);
  const isStored = position >= 0;
  if (isStored === Boolean(payment)) return { layaway, order, orderId, deduplicated: true };
  // A payment would bring a credit, or its order, back to life that was voided meanwhile.
  if (isLayawayVoided(layaway.status, order?.status)) return { code: "remote-layaway-canceled" };
  const balance = payment ? takePayment(layaway, payment) : removePayment(layaway, position);
  if ("code" in balance) return balance;

  const layawayPatch = complete("layaways", balance);
  transaction.update(layawayDoc, { ...layawayPatch });
  const paid = { layaway: { ...layaway, ...layawayPatch }, orderId, deduplicated: false };
  if (!orderDoc || !order) return paid;
  const orderPatch = complete("orders", buildLinkedOrderPatch(order, balance, orderStatus));
  transaction.update(orderDoc, { ...orderPatch });
  return { ...paid, order: { ...order, ...orderPatch } };
}

function takePayment(layaway: DocumentData, payment: LayawayPayment): LayawayBalance | RefusedPayment {
  const remoteRemaining = getLayawayRemainingBalance(layaway);
  if (payment.amount > remoteRemaining) return { code: "remote-balance-changed", details: { remoteRemaining } };
  return addLayawayPayment(layaway, payment, new Date().toISOString());
}

function removePayment(layaway: DocumentData, position: number): LayawayBalance | RefusedPayment {
  return removeLayawayPayment(layaway, position, new Date().toISOString()) ?? { code: "remote-payment-invalid" };
}

/** While a person waits. */
export async function changePaymentNow(change: PaymentChange): Promise<LandedPayment | RefusedPayment> {
  const ownerUid = getAccountDataOwner();
  const { firestore } = accountDoc("layaways", change.layawayId);
  const complete: Complete = (_, patch) => ({ ...patch, updatedAt: getCloudTime() });
  let isAwaited = true;
  let attempts = 0;
  const writing = awaitCloudWrite(() =>
    runCloudTransaction(firestore, async (transaction) => {
      attempts++;
      const landing = await changePayment(transaction, ownerUid, change, complete);
      // The device keeps it by now, and somebody may have undone it since.
      if (!isAwaited) throw new Error("given-up");
      // What is done by the second attempt was done by the first one, whose answer got lost.
      return "code" in landing ? landing : { ...landing, deduplicated: landing.deduplicated && attempts === 1 };
    }),
  );
  return writing.finally(() => {
    isAwaited = false;
  });
}
