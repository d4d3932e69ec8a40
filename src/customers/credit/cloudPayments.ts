import type { DocumentData, Transaction } from "firebase/firestore";
import { getAccountDataOwner } from "../../core/backend/accountDataOwner";
import { accountDoc, ownerDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { getCloudTime } from "../../core/backend/cloudTime";
import { runCloudTransaction } from "../../core/backend/cloudTransaction";
import { wasEnteredBy } from "../../core/rules/closedBooks";
import { isOnStoreCredit } from "../../core/rules/orderState";
import { firstText, toText } from "../../core/rules/text";
import { readTransactionLinks, toOwnId } from "../../core/rules/transactionLinks";
import { isChangeTaken, noteTakenChange } from "../../local-first/sync/changeNotes";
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

/** A payment to add or to remove. */
export interface PaymentChange {
  layawayId: string;
  /** The id of the order that shows the credit in the list of orders. When empty, the credit names it. */
  orderId: string;
  /** Identifies the payment wherever it stands in the list. */
  paymentKey: string;
  /** The payment to add. When missing, the stored one is removed. */
  payment?: LayawayPayment;
  /** When the payment was removed, if the cloud hears of it later. */
  returnedAt?: string;
  /** The order's state before the payment, to be restored when it is undone. */
  orderStatus?: string;
}

/** The complete records as the cloud now has them, including changes by others. */
export interface LandedPayment {
  layaway: DocumentData;
  order?: DocumentData;
  orderId: string;
  /** True when the cloud already had it, because an earlier answer was lost. */
  deduplicated: boolean;
}

interface RefusedPayment {
  code: string;
  details?: object;
}

/** Adds further fields to the change of a record. */
type Complete = (collection: "layaways" | "orders", patch: object) => object;

/** Reads and writes in one transaction, so that no payment is lost that another device takes at the same moment. */
export async function changePayment(
  transaction: Transaction,
  ownerUid: string,
  { layawayId, paymentKey, payment, orderStatus, returnedAt, ...change }: PaymentChange,
  complete: Complete,
): Promise<LandedPayment | RefusedPayment> {
  const layawayDoc = ownerDoc(ownerUid, "layaways", layawayId);
  const [stored, isTaken] = await Promise.all([
    transaction.get(layawayDoc),
    payment && isChangeTaken(transaction, { ownerUid, changeId: paymentKey }),
  ]);
  const layaway = stored.data();
  if (!layaway) return { code: "remote-layaway-missing" };
  const orderId = firstText(change.orderId, layaway.orderId);
  const orderDoc = orderId && ownerDoc(ownerUid, "orders", orderId);
  const storeId = toText(layaway.storeId);
  const [named, store] = await Promise.all([
    orderDoc ? transaction.get(orderDoc).then((found) => found.data()) : undefined,
    (!payment || payment.syncedAt) && storeId
      ? transaction.get(ownerDoc(ownerUid, "stores", storeId)).then((found) => found.data())
      : undefined,
  ]);

  const order = named && showsCredit({ ...named, id: orderId }, { ...layaway, id: layawayId }) ? named : undefined;

  const position = findLayawayPayment(layaway, paymentKey);
  // Another device may have deleted the payment since this one missed the answer.
  const isKnown = position >= 0 || isTaken === true;
  if (isKnown === Boolean(payment)) return { layaway, order, orderId, deduplicated: true };
  // A payment would revive a credit, or its order, that was voided meanwhile.
  if (isLayawayVoided(layaway.status, order?.status)) return { code: "remote-layaway-canceled" };
  const balance = payment ? takePayment(layaway, payment) : removePayment(layaway, position, returnedAt);
  if ("code" in balance) return balance;

  const noted = { ownerUid, storeId, changeId: paymentKey };
  if (payment) noteTakenChange(transaction, noted);
  const layawayPatch = complete("layaways", balance);
  transaction.update(layawayDoc, { ...layawayPatch });
  const paid = { layaway: { ...layaway, ...layawayPatch }, orderId, deduplicated: false };
  if (!orderDoc || !order) return paid;
  // The books were closed before they heard of the last payment: it counts in the next ones.
  const isLate = wasEnteredBy({ date: balance.paidAt }, store?.financesClosedAt);
  const orderPatch = complete("orders", {
    ...buildLinkedOrderPatch(order, balance, orderStatus, store?.financesClosedAt),
    ...(isLate && { enteredAt: getCloudTime() }),
  });
  transaction.update(orderDoc, { ...orderPatch });
  return { ...paid, order: { ...order, ...orderPatch } };
}

/**
 * Whether the order that a credit names stands for it. Whoever sells can add a small credit that names a friend's order, which
 * would seem paid together with it.
 */
function showsCredit(order: DocumentData, layaway: DocumentData): boolean {
  const shown = readTransactionLinks({ sourceType: "order", record: order }).partners.layaway;
  return shown === "" ? isOnStoreCredit(order) : shown === toOwnId("layaway", layaway.id);
}

function takePayment(layaway: DocumentData, payment: LayawayPayment): LayawayBalance | RefusedPayment {
  const remoteRemaining = getLayawayRemainingBalance(layaway);
  if (payment.amount > remoteRemaining) return { code: "remote-balance-changed", details: { remoteRemaining } };
  return addLayawayPayment(layaway, payment, new Date().toISOString());
}

function removePayment(
  layaway: DocumentData,
  position: number,
  returnedAt = getCloudTime(),
): LayawayBalance | RefusedPayment {
  const balance = removeLayawayPayment(layaway, position, new Date().toISOString(), returnedAt);
  return balance ?? { code: "remote-payment-invalid" };
}

/** Changes the payment while the person waits, with a time limit. */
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
      // The time is up, and the device keeps the payment itself by now. Somebody may even have undone it.
      if (!isAwaited) throw new Error("given-up");
      // If a retry finds the payment, the first attempt had succeeded and only its answer was lost.
      return "code" in landing ? landing : { ...landing, deduplicated: landing.deduplicated && attempts === 1 };
    }),
  );
  return writing.finally(() => {
    isAwaited = false;
  });
}
