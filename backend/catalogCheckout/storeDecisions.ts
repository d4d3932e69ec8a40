import { toFields } from "../../src/core/rules/cloudValues";
import { isVoid } from "../../src/core/rules/orderState";
import type { StoreCollection } from "../../src/core/rules/storeCollections";
import { holdsReservedStock } from "../../src/pos/cart/staleReservations";
import { buildStoreCancellationPatch } from "../../src/sales/inbox/catalogInbox";
import type { Draft } from "../draft";
import { refuse } from "../errors";
import type { PlainRecord } from "../firestore/values";
import { readText } from "../plainData";
import { accountDataPath, PlainDocuments } from "../plainDocuments";
import { returnHeldStock } from "../stock/lackingSales";
import { tellDevices } from "../storeChanges";
import { BUYER_ORDER_COLLECTION } from "./catalogOrders";
import { type CheckoutSession, readSession, SESSION_COLLECTION, type StoreDecision } from "./checkoutSessions";
import { sellOrder } from "./soldOrder";

/** A payment that the store has to decide about, with the current state of its order. */
export interface Payment {
  session: CheckoutSession;
  /** The order as the store has it now. */
  order: PlainRecord;
  /** The order as the buyer sent it. Missing if an older version put it into a saved cart, which returned its goods. */
  buyerOrder: PlainRecord | undefined;
  account: PlainDocuments;
  root: PlainDocuments;
  draft: Draft;
  now: string;
}

/** Returns undefined when the store has no such order, or has deleted it. */
export function findPayment(draft: Draft, session: CheckoutSession, now = draft.now): Payment | undefined {
  const root = new PlainDocuments(draft, "");
  const account = new PlainDocuments(draft, accountDataPath(session.ownerUid));
  const order = account.get("orders", session.orderId);
  const buyerOrder = root.get(BUYER_ORDER_COLLECTION, session.orderId);
  return order && { session, order: { ...order, id: session.orderId }, buyerOrder, account, root, draft, now };
}

const holdsStock = ({ buyerOrder }: Payment) => holdsReservedStock(buyerOrder);

export function confirmPayment(payment: Payment): PlainRecord {
  if (isDecided(payment, "confirm")) return { order: payment.order };
  const { order, account, now } = payment;
  if (isVoid(order)) throw refuse("Este pedido está anulado y ya no se puede confirmar.");
  if (!holdsStock(payment)) throw refuse("Este pedido no tiene inventario reservado.");
  const sold = readText(order, "saleId") ? {} : sellOrder(account, order, now);
  const { saleId: quorviSaleId, customerId: linkedCustomerId } = { ...order, ...sold };
  return keepDecision(payment, {
    decision: "confirm",
    sessionStatus: "approved",
    changed: ["orders", "sales", "customers", "finances"],
    order: {
      ...sold,
      status: order.deliveryMode === "shipping" ? "pending_shipping" : "pending_delivery",
      paymentStatus: "paid",
      storeConfirmationState: "confirmed",
      "catalogPayment.status": "approved",
    },
    buyerOrder: {
      status: "processed",
      processedAt: now,
      paymentStatus: "paid",
      inventoryReservationState: "consumed",
      quorviOrderId: order.id,
      quorviSaleId,
      linkedCustomerId,
    },
  });
}

const REFUSALS = {
  rejected: { decision: "reject", reason: "Transferencia rechazada por la tienda." },
  cancelled: { decision: "cancel", reason: "Orden cancelada por la tienda." },
  refunded: { decision: "reject", reason: "Pedido rechazado por la tienda, con devolución del dinero." },
} as const;

/** Returns whether the store has turned the payment down in this way before. Refuses if it no longer can. */
export function isTurnedDown(payment: Payment, outcome: keyof typeof REFUSALS): boolean {
  if (isDecided(payment, REFUSALS[outcome].decision)) return true;
  if (isVoid(payment.order) || !readText(payment.order, "saleId")) return false;
  throw refuse("Este pedido ya tiene una venta: anúlalo antes.");
}

/** Turns a payment down, and returns what the buyer bought to the shelf. `outcome` says what became of the payment. */
export function turnDownPayment(payment: Payment, outcome: keyof typeof REFUSALS, givenReason = ""): PlainRecord {
  const { decision, reason } = REFUSALS[outcome];
  if (isTurnedDown(payment, outcome)) return { order: payment.order };
  const { session, order, draft, now } = payment;
  // Somebody may have cancelled the order before, which returned its goods at once.
  const isOpen = !isVoid(order);
  const isHeld = holdsStock(payment);
  if (isOpen && isHeld) returnHeldStock(draft, session, order);
  const cancellation = { status: "canceled", canceledAt: now, cancellationReason: givenReason || reason };
  return keepDecision(payment, {
    decision,
    sessionStatus: outcome,
    changed: ["orders", "inventory"],
    order: {
      ...(isOpen && { ...cancellation, canceledByProfileNameSnapshot: "Pagos del catálogo" }),
      paymentStatus: outcome,
      storeConfirmationState: "rejected",
      "catalogPayment.status": outcome,
    },
    buyerOrder: {
      ...buildStoreCancellationPatch(now),
      paymentStatus: outcome,
      ...(isHeld && { inventoryReservationState: "released" }),
    },
  });
}

/**
 * Ends the payment of an order that waited for a transfer, when the store cancels that order like any other. The buyer
 * learns of it, and the order leaves the tills' inbox, where it would still seem to hold its goods.
 */
export function endVoidedTransfer(draft: Draft, ownerUid: string, orderId: string): void {
  const order = new PlainDocuments(draft, accountDataPath(ownerUid)).get("orders", orderId);
  if (!order || !isVoid(order)) return;
  const session = readSession(new PlainDocuments(draft, ""), readText(toFields(order.catalogPayment), "sessionId"));
  // The store's devices write the order, and could name another store's payment in it.
  if (session?.status !== "awaiting_transfer" || session.ownerUid !== ownerUid || session.orderId !== orderId) return;
  const payment = findPayment(draft, session);
  if (payment) turnDownPayment(payment, "cancelled");
}

const ANSWERS = { confirm: "confirmado", reject: "rechazado", cancel: "cancelado" };

/** Returns whether the store has made this decision before. Refuses if it has made another one. */
function isDecided({ session: { storeDecision } }: Payment, decision: StoreDecision): boolean {
  if (storeDecision === "" || storeDecision === decision) return storeDecision !== "";
  throw refuse(`Este pago ya fue ${ANSWERS[storeDecision]}.`);
}

interface DecidedPayment {
  decision: StoreDecision;
  sessionStatus: CheckoutSession["status"];
  /** The fields that change in the store's order and in the buyer's. */
  order: PlainRecord;
  buyerOrder: PlainRecord;
  /** The collections that the store's devices have to read again. */
  changed: StoreCollection[];
}

function keepDecision({ session, buyerOrder, account, root, now }: Payment, decided: DecidedPayment): PlainRecord {
  const { id, orderId, storeId } = session;
  const { decision: storeDecision, sessionStatus: status } = decided;
  root.update(SESSION_COLLECTION, id, { status, storeDecision, updatedAt: now });
  if (buyerOrder) root.update(BUYER_ORDER_COLLECTION, orderId, { ...decided.buyerOrder, updatedAt: now });
  account.update("orders", orderId, { ...decided.order, updatedAt: now });
  tellDevices(account, storeId, decided.changed, { now, reason: `catalog-payment-${storeDecision}` });
  return { order: { ...account.get("orders", orderId), id: orderId } };
}
