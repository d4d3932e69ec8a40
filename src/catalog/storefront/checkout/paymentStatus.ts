import { isUnanswered } from "../../../core/backend/refusals";
import { toFields } from "../../../core/rules/cloudValues";
import { findOrderAccess } from "../tracking/orderReferences";
import {
  type CheckoutCancelRequest,
  type CheckoutSessionView,
  type CheckoutStartResult,
  FINAL_CHECKOUT_SESSION_STATUSES,
} from "./checkoutRecords";
import type { Checkout, CheckoutState } from "./checkoutState";

/** Returns true when the payment has ended. */
export const isFinalSession = ({ status }: CheckoutSessionView) =>
  (FINAL_CHECKOUT_SESSION_STATUSES as string[]).includes(status);

/** Describes what the buyer sees of an order that the cloud has recorded. */
export function describeOutcome(answer: CheckoutStartResult): Partial<CheckoutState> {
  const { session, transfer = null, cashOnDelivery = null } = answer;
  const payment = isFinalSession(session) ? "result" : "pending";
  const status = transfer ? "transfer" : cashOnDelivery ? "cash-on-delivery" : payment;
  return { status, session, transfer, cashOnDelivery };
}

/** Asks for the state of the payment, when the buyer returns to it and whenever they want to know. */
export async function checkCheckoutStatus(checkout: Checkout, sessionId: string): Promise<void> {
  const { store, client, takeTurn, getPage } = checkout;
  const isWanted = takeTurn();
  const known = store.getState().session ?? { id: sessionId, orderId: "", status: "pending_gateway", total: 0 };
  store.setState({ status: "checking", error: "", session: known });
  try {
    const answer = await client.status<CheckoutStartResult>({
      sessionId,
      accessToken: findOrderAccess(getPage().catalogId, sessionId),
    });
    tellEnd(checkout, answer.session);
    if (isWanted()) store.setState(describeOutcome(answer));
  } catch (error) {
    // A payment that the cloud doesn't know must not keep the buyer from ordering the cart.
    if (toFields(error).code === "functions/not-found") getPage().onPaymentOver(sessionId, false);
    if (isWanted()) showFailure(checkout, error, "No se pudo consultar el pago.");
  }
}

const CALLED_OFF = "Este pedido se canceló: no hagas la transferencia. Si ya la hiciste, envía el comprobante.";

/**
 * Learns what became of an order while its buyer was in the bank's application. The store may have called it off, and
 * then nobody should pay for it, or have corrected its account. Without an answer, the account stays in sight.
 */
export async function followTransfer({ store, client, getPage }: Checkout): Promise<void> {
  const { status, session } = store.getState();
  if (status !== "transfer" || !session) return;
  const { id: sessionId } = session;
  const accessToken = findOrderAccess(getPage().catalogId, sessionId);
  const answer = await client.status<CheckoutStartResult>({ sessionId, accessToken }).catch(() => undefined);
  const isShown = store.getState().status === "transfer" && store.getState().session?.id === sessionId;
  if (!answer || !isShown) return;
  const { session: present, transfer } = answer;
  if (transfer) store.setState({ transfer });
  else if (isFinalSession(present)) {
    store.setState({ ...describeOutcome(answer), error: present.status === "approved" ? "" : CALLED_OFF });
  }
}

function tellEnd({ getPage }: Checkout, session: CheckoutSessionView): void {
  if (isFinalSession(session)) getPage().onPaymentOver(session.id, session.status === "approved");
}

/**
 * Cancels the order at the gateway for a buyer who hasn't paid and wants another method. Only then can they choose
 * again, so that there is never more than one order.
 */
export async function leaveGateway(checkout: Checkout): Promise<void> {
  const { store, client, getPage } = checkout;
  const sessionId = store.getState().session?.id ?? "";
  const request: CheckoutCancelRequest = { sessionId, accessToken: findOrderAccess(getPage().catalogId, sessionId) };
  try {
    const answer = await client.cancel<CheckoutStartResult>(request);
    tellEnd(checkout, answer.session);
    // The money may have arrived at this very moment.
    if (answer.session.status === "approved") store.setState(describeOutcome(answer));
    else getPage().onChooseAgain?.();
  } catch (error) {
    showFailure(checkout, error, "No se pudo cancelar el pago.");
  }
}

/**
 * Opens the gateway's page again for a buyer who left it without paying. The state is checked first, because they may
 * have paid on another page.
 */
export async function returnToGateway(checkout: Checkout): Promise<void> {
  const { store, launch } = checkout;
  await checkCheckoutStatus(checkout, store.getState().session?.id ?? "");
  const { status, session } = store.getState();
  if (status !== "pending" || !session?.checkout) return;
  await launch(session.checkout).catch((error) => showFailure(checkout, error, "No se pudo iniciar el pago."));
}

function showFailure({ store }: Checkout, error: unknown, unexplained: string): void {
  const message = isUnanswered(error) ? "" : String(toFields(error).message || "");
  store.setState({ status: "error", failedStep: "status", error: message || unexplained });
}
