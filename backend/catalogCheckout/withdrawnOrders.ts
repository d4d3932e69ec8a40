import { buildStoreCancellationPatch } from "../../src/sales/inbox/catalogInbox";
import type { Draft } from "../draft";
import { PlainDocuments } from "../plainDocuments";
import { isOpenToGuest, withdrawGuestOrder } from "../restaurant/guestOrders";
import { BUYER_ORDER_COLLECTION } from "./catalogOrders";
import { type CheckoutSession, SESSION_COLLECTION } from "./checkoutSessions";
import { releaseReservation, settlePayment } from "./gatewayPayments";
import { findPayment, turnDownPayment } from "./storeDecisions";

/**
 * Returns whether the buyer can still change the order: nobody has paid for it, and nobody in the store has touched it.
 */
export function isOpenToBuyer(draft: Draft, session: CheckoutSession): boolean {
  const { status, storeDecision, orderId } = session;
  if (status === "pending_gateway") return true;
  const isUnpaid = status === "awaiting_transfer" || status === "cash_on_delivery_created";
  if (!isUnpaid || storeDecision !== "") return false;
  const sent = new PlainDocuments(draft, "").get(BUYER_ORDER_COLLECTION, orderId);
  return isOpenToGuest(draft, session) ?? sent?.status === "pending";
}

/**
 * Cancels an order for its buyer, and returns the goods to the shelf. Only for an order that is still open to the
 * buyer.
 */
export function withdrawOrder(draft: Draft, session: CheckoutSession, reason: string): void {
  const now = draft.now;
  const { id, orderId, status } = session;
  if (status === "pending_gateway") {
    settlePayment(draft, { sessionId: id, outcome: "cancelled" }, now);
    return;
  }
  const root = new PlainDocuments(draft, "");
  const isInKitchen = isOpenToGuest(draft, session) !== undefined;
  const payment = isInKitchen ? undefined : findPayment(draft, session, now);
  if (isInKitchen) withdrawGuestOrder(draft, session, reason);
  if (payment) turnDownPayment(payment, "cancelled", reason);
  else {
    releaseReservation(draft, session, root.get(BUYER_ORDER_COLLECTION, orderId) ?? {});
    root.update(SESSION_COLLECTION, id, { status: "cancelled", updatedAt: now });
  }
  root.update(BUYER_ORDER_COLLECTION, orderId, {
    ...buildStoreCancellationPatch(now),
    cancelledByStore: false,
    cancellationReason: "cancelled_by_buyer",
    inventoryReservationState: "released",
  });
}
