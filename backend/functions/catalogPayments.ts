import { buildStoreCancellationPatch } from "../../src/catalog/catalogInbox";
import type { StoreCollection } from "../../src/core/rules/storeCollections";
import { isMadeToOrderItem } from "../../src/orders/cancellation/cancellationPlan";
import { isOrderCancelled } from "../../src/pos/records/orderStatus";
import {
  BUYER_ORDER_COLLECTION,
  type CheckoutSession,
  SESSION_COLLECTION,
  type StoreDecision,
} from "../catalogCheckout/catalogOrders";
import { sellOrder } from "../catalogCheckout/soldOrder";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readRecords, readText } from "../plainData";
import type { PlainDocuments } from "../plainDocuments";
import { catalogPaymentManager } from "../profileRights";
import { returnStock } from "../stock/orderStock";
import { tellDevices } from "../storeChanges";

/**
 * What the store answers to buyers who have paid, or say so. Each payment is decided once: whoever asks for the same again
 * gets the order as it is by now.
 *
 *   transfer ──confirm──► sold          paid at a gateway ──confirm──► sold
 *       ├──────reject───► cancelled             └────reject──► money returned, cancelled
 *       └──────cancel───► cancelled
 */
export const catalogPaymentFunctions: FunctionGroup = {
  catalogPaymentConfirmTransfer: (request, call) => confirm(openPayment(request, call, "transfer")),
  catalogPaymentRejectTransfer: (request, call) => turnDown(openPayment(request, call, "transfer"), "rejected"),
  catalogPaymentCancelTransfer: (request, call) => turnDown(openPayment(request, call, "transfer"), "cancelled"),
  catalogPaymentConfirmPaidOrder: (request, call) => confirm(openPayment(request, call, "gateway")),
  // No gateway can be reached from here: the money counts as returned at once.
  catalogPaymentRejectPaidOrder: (request, call) => turnDown(openPayment(request, call, "gateway"), "refunded"),
};

interface Payment {
  session: CheckoutSession;
  /** As the store has it now. */
  order: PlainRecord;
  /** As the buyer sent it. Gone once somebody has put it into a saved cart, which gives its goods back. */
  buyerOrder: PlainRecord | undefined;
  account: PlainDocuments;
  root: PlainDocuments;
  now: string;
}

function openPayment(request: PlainRecord, call: FunctionCall, kind: "transfer" | "gateway"): Payment {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place, [catalogPaymentManager])) {
    throw new ServiceError("PERMISSION_DENIED", "Tu perfil no puede gestionar los pagos del catálogo.");
  }
  const root = call.rootDocuments;
  const account = call.accountDocuments(place.ownerUid);
  const sessionId = readText(request, "sessionId");
  const session = (sessionId ? root.get(SESSION_COLLECTION, sessionId) : undefined) as CheckoutSession | undefined;
  const isOfStore = session?.ownerUid === place.ownerUid && session.storeId === place.storeId;
  const order = isOfStore ? account.get("orders", session.orderId) : undefined;
  if (!session || !order || (session.provider === "transfer") !== (kind === "transfer")) {
    throw new ServiceError("NOT_FOUND", "Este pago ya no existe en tu tienda.");
  }
  const buyerOrder = root.get(BUYER_ORDER_COLLECTION, session.orderId);
  const now = new Date().toISOString();
  return { session, order: { ...order, id: session.orderId }, buyerOrder, account, root, now };
}

const holdsStock = ({ buyerOrder }: Payment) => buyerOrder?.inventoryReservationState === "reserved";

function confirm(payment: Payment): PlainRecord {
  if (isDecided(payment, "confirm")) return { order: payment.order };
  const { order, account, now } = payment;
  if (isOrderCancelled(order)) throw refuse("Este pedido está anulado y ya no se puede confirmar.");
  if (!holdsStock(payment)) throw refuse("Este pedido no tiene inventario reservado.");
  const sold = readText(order, "saleId") ? {} : sellOrder(account, order, now);
  const { saleId: quorviSaleId, customerId: linkedCustomerId } = { ...order, ...sold };
  return keepDecision(payment, {
    ...{ decision: "confirm", sessionStatus: "approved", changed: ["orders", "sales", "customers", "finances"] },
    order: {
      ...{ ...sold, status: order.deliveryMode === "shipping" ? "pending_shipping" : "pending_delivery" },
      ...{ paymentStatus: "paid", storeConfirmationState: "confirmed", "catalogPayment.status": "approved" },
    },
    buyerOrder: {
      ...{ status: "processed", processedAt: now, paymentStatus: "paid", inventoryReservationState: "consumed" },
      ...{ quorviOrderId: order.id, quorviSaleId, linkedCustomerId },
    },
  });
}

const REFUSALS = {
  rejected: { decision: "reject", reason: "Transferencia rechazada por la tienda." },
  cancelled: { decision: "cancel", reason: "Orden cancelada por la tienda." },
  refunded: { decision: "reject", reason: "Pedido rechazado por la tienda, con devolución del dinero." },
} as const;

/** What the buyer bought is on the shelf again. `outcome` is what became of the payment. */
function turnDown(payment: Payment, outcome: keyof typeof REFUSALS): PlainRecord {
  const { decision, reason } = REFUSALS[outcome];
  if (isDecided(payment, decision)) return { order: payment.order };
  const { session, order, account, now } = payment;
  // Somebody may have cancelled the order by itself: then its goods came back at once.
  const isOpen = !isOrderCancelled(order);
  if (isOpen && readText(order, "saleId")) throw refuse("Este pedido ya tiene una venta: anúlalo antes.");
  const isHeld = holdsStock(payment);
  if (isOpen && isHeld) {
    const items = readRecords(order, "items").filter((item) => !isMadeToOrderItem(item, order));
    returnStock({ account, storeId: session.storeId, now }, items);
  }
  const cancellation = { status: "canceled", canceledAt: now, cancellationReason: reason };
  return keepDecision(payment, {
    ...{ decision, sessionStatus: outcome, changed: ["orders", "inventory"] },
    order: {
      ...(isOpen && { ...cancellation, canceledByProfileNameSnapshot: "Pagos del catálogo" }),
      ...{ paymentStatus: outcome, storeConfirmationState: "rejected", "catalogPayment.status": outcome },
    },
    buyerOrder: {
      ...{ ...buildStoreCancellationPatch(now), paymentStatus: outcome },
      ...(isHeld && { inventoryReservationState: "released" }),
    },
  });
}

const ANSWERS = { confirm: "confirmado", reject: "rechazado", cancel: "cancelado" };

/** Whether the store has decided the same before. Another decision doesn't follow. */
function isDecided({ session: { storeDecision } }: Payment, decision: StoreDecision): boolean {
  if (storeDecision === "" || storeDecision === decision) return storeDecision !== "";
  throw refuse(`Este pago ya fue ${ANSWERS[storeDecision]}.`);
}

interface DecidedPayment {
  decision: StoreDecision;
  sessionStatus: CheckoutSession["status"];
  /** What changes in the store's order, and in the buyer's. */
  order: PlainRecord;
  buyerOrder: PlainRecord;
  /** What the store's devices have to read again. */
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

function refuse(message: string): ServiceError {
  return new ServiceError("FAILED_PRECONDITION", message);
}
