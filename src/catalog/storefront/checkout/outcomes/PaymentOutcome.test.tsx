import { expect, test } from "vitest";
import { prepareTestPage } from "../../../../ui/controls/testing/testPage";
import { type CheckoutServices, createCheckout } from "../checkoutState";
import { describePage } from "../testing/checkoutStandIns";
import { PaymentOutcome } from "./PaymentOutcome";

const show = prepareTestPage();

test.each([
  { isPaidInVain: undefined, says: "Pedido procesado" },
  { isPaidInVain: true, says: "Pago por devolver" },
])("who has paid reads «$says»", ({ isPaidInVain, says }) => {
  const page = describePage();
  const checkout = createCheckout(page, {} as CheckoutServices);
  const session = { id: "session-1", orderId: "order-1", status: "approved", total: 92_000, isPaidInVain } as const;
  checkout.store.setState({ status: "result", session });
  show(<PaymentOutcome checkout={checkout} page={page} onClose={() => {}} />);
  expect(document.querySelector("h3")?.textContent).toBe(says);
});
