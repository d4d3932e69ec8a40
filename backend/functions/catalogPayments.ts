import { isRestaurantOrder } from "../../src/sales/records/restaurantOrder";
import { readSession } from "../catalogCheckout/checkoutSessions";
import {
  confirmPayment,
  findPayment,
  isTurnedDown,
  type Payment,
  turnDownPayment,
} from "../catalogCheckout/storeDecisions";
import { PESOS } from "../catalogPayments/gatewayMoney";
import { findGatewayAccount, findOpenedPayment } from "../catalogPayments/gateways";
import { ServiceError } from "../errors";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall, FunctionGroup } from "../functionCall";
import { readText } from "../plainData";
import { catalogPaymentManager } from "../rights/profileRights";

/**
 * Answers buyers who have paid, or say that they have. The store decides once about each payment: asking for the same
 * decision again returns the order as it is by then.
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
  catalogPaymentRejectPaidOrder: {
    async inSteps(request, step) {
      const { gateways, refund } = await step((call) => {
        const gateways = call.requireService("gateways");
        const payment = openPayment(request, call, "gateway");
        return { gateways, refund: isTurnedDown(payment, "refunded") ? undefined : describeRefund(call, payment) };
      });
      if (refund) await gateways.refund(refund.payment, refund.account);
      return step((call) => turnDownPayment(openPayment(request, call, "gateway"), "refunded"));
    },
  },
};

/** The sample store's orders were never at a gateway. For them, the session has all that a refund needs. */
function describeRefund(call: FunctionCall, { session }: Payment) {
  const opened = findOpenedPayment(call.draft, session.id);
  const payment = opened ?? { sessionId: session.id, amount: session.total, currency: PESOS };
  return { payment, account: opened && findGatewayAccount(call, opened) };
}

function openPayment(request: PlainRecord, call: FunctionCall, kind: "transfer" | "gateway"): Payment {
  const place = { ownerUid: readText(request, "ownerUid"), storeId: readText(request, "storeId") };
  if (!call.actsForStore(place, [catalogPaymentManager])) {
    throw new ServiceError("PERMISSION_DENIED", "Tu perfil no puede gestionar los pagos del catálogo.");
  }
  const session = readSession(call.rootDocuments, readText(request, "sessionId"));
  const isOfStore = session?.ownerUid === place.ownerUid && session.storeId === place.storeId;
  // Whoever decides has read what the order says. Older devices don't name it.
  const shownId = readText(request, "orderId");
  if (isOfStore && shownId && shownId !== session.orderId) {
    throw new ServiceError("FAILED_PRECONDITION", "Este pago es de otro pedido. Búscalo en Pedidos por su número.");
  }
  const payment = isOfStore ? findPayment(call.draft, session) : undefined;
  if (!payment || (payment.session.provider === "transfer") !== (kind === "transfer")) {
    throw new ServiceError("NOT_FOUND", "Este pago ya no existe en tu tienda.");
  }
  if (isRestaurantOrder(payment.order)) {
    throw new ServiceError("FAILED_PRECONDITION", "Registra este pago en la cuenta del pedido, desde Operación.");
  }
  return payment;
}
