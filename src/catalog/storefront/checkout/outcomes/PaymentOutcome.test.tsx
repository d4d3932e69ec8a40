/*
 * Checks which title the buyer reads for each state of a payment at a gateway. Each row changes a
 * few fields of one pending session, puts it into a real checkout store and renders the outcome
 * from there.
 */
import { expect, test } from "vitest";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import type { CheckoutSessionView } from "../checkoutRecords";
import { type CheckoutServices, type CheckoutState, createCheckout } from "../checkoutState";
import { describePage } from "../testing/checkoutStandIns";
import { PaymentOutcome } from "./PaymentOutcome";

const show = prepareTestPage();

const checkout = { type: "redirect", redirectUrl: "https://gateway.test" } as const;

// Two rows also fix an order of precedence: a payment made in vain wins over "approved", and a
// declined session stays failed even though it still has a `checkout`.
test.each<{ session: Partial<CheckoutSessionView>; status?: CheckoutState["status"]; says: string }>([
  { session: { status: "approved" }, says: "Pedido procesado" },
  { session: { status: "approved", isPaidInVain: true }, says: "Pago por devolver" },
  { session: { orderId: "" }, status: "checking", says: "Consultando tu pedido" },
  { session: { orderId: "" }, status: "error", says: "No sabemos cómo va tu pedido" },
  { session: { status: "declined", checkout }, says: "Pago no completado" },
  { session: { checkout }, says: "Pago pendiente" },
  { session: {}, says: "Pago en validacion" },
])("the buyer reads «$says»", ({ session, status = "result", says }) => {
  const page = describePage();
  // The services can stay empty because nothing is clicked here.
  const payment = createCheckout(page, {} as CheckoutServices);
  const known: CheckoutSessionView = { id: "session-1", orderId: "order-1", status: "pending_gateway", total: 92_000 };
  // The row's fields are spread last and replace the known ones, so `orderId: ""` takes the place
  // of "order-1".
  payment.store.setState({ status, session: { ...known, ...session } });
  show(<PaymentOutcome checkout={payment} page={page} onClose={() => {}} />);
  expect(document.querySelector("h3")?.textContent).toBe(says);
});
