import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import { readSession } from "../catalogCheckout/checkoutSessions";
import { confirmPayment, findPayment, type Payment, turnDownPayment } from "../catalogCheckout/storeDecisions";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { catalogPaymentManager } from "../profileRights";

/**
 * What the store answers to buyers who have paid, or say so. Each payment is decided once: whoever asks for the same again
 * gets the order as it is by now.
 *
 *   transfer ──confirm──► sold          paid at a gateway ──confirm──► sold
 *       ├──────reject───► cancelled             └────reject──► money returned, cancelled
 *       └──────cancel───► cancelled
 */
export const catalogPaymentFunctions: FunctionGroup = {
  catalogPaymentConfirmTransfer: (request, call) => confirmPayment(openPayment(request, call, "transfer")),
  catalogPaymentRejectTransfer: (request, call) => turnDownPayment(openPayment(request, call, "transfer"), "rejected"),
  catalogPaymentCancelTransfer: (request, call) => turnDownPayment(openPayment(request, call, "transfer"), "cancelled"),
  catalogPaymentConfirmPaidOrder: (request, call) => confirmPayment(openPayment(request, call, "gateway")),
  // The local backend plays the gateway, which returns the money at once.
  catalogPaymentRejectPaidOrder: (request, call) => turnDownPayment(openPayment(request, call, "gateway"), "refunded"),
};

function openPayment(request: PlainRecord, call: FunctionCall, kind: "transfer" | "gateway"): Payment {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place, [catalogPaymentManager])) {
    throw new ServiceError("PERMISSION_DENIED", "Tu perfil no puede gestionar los pagos del catálogo.");
  }
  const documents = { root: call.rootDocuments, account: call.accountDocuments(place.ownerUid) };
  const session = readSession(documents.root, readText(request, "sessionId"));
  const isOfStore = session?.ownerUid === place.ownerUid && session.storeId === place.storeId;
  const payment = isOfStore ? findPayment(documents, session, call.now) : undefined;
  if (!payment || (payment.session.provider === "transfer") !== (kind === "transfer")) {
    throw new ServiceError("NOT_FOUND", "Este pago ya no existe en tu tienda.");
  }
  if (isRestaurantOrder(payment.order)) {
    throw new ServiceError("FAILED_PRECONDITION", "Registra este pago en la cuenta del pedido, desde Operación.");
  }
  return payment;
}
