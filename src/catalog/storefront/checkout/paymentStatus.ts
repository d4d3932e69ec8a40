import { toFields } from "../../../core/rules/cloudValues";
import { type CheckoutSessionView, FINAL_CHECKOUT_SESSION_STATUSES } from "./checkoutRecords";
import type { Checkout } from "./checkoutState";

/** Nothing more comes of this payment. */
export const isFinalSession = ({ status }: CheckoutSessionView) =>
  (FINAL_CHECKOUT_SESSION_STATUSES as string[]).includes(status);

/** Asks what the gateway says: when the buyer comes back from it, and whenever they ask. */
export async function checkCheckoutStatus({ store, client, takeTurn }: Checkout, sessionId: string): Promise<void> {
  const isWanted = takeTurn();
  const known = store.getState().session ?? { id: sessionId, orderId: "", status: "pending_gateway", total: 0 };
  store.setState({ status: "checking", error: "", session: known });
  try {
    const { session } = await client.status<{ session: CheckoutSessionView }>({ sessionId });
    if (isWanted()) store.setState({ session, status: isFinalSession(session) ? "result" : "pending" });
  } catch (error) {
    const text = String(toFields(error).message || "No se pudo consultar el pago.");
    if (isWanted()) store.setState({ status: "error", failedStep: "status", error: text });
  }
}
