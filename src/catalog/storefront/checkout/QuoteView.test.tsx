/*
 * Renders the quote view from a store that is filled by hand and checks the text the buyer reads.
 * One test covers the offer of notices by WhatsApp, the other how a discount is worded for
 * different methods. No price is asked for: each test puts the checkout straight into the state
 * "ready".
 */
import { expect, onTestFinished, test, vi } from "vitest";
import * as connectedServices from "../../../core/settings/connectedServices";
import { find, prepareTestPage } from "../../../ui/controls/testing/testPage";
import { type CheckoutServices, createCheckout } from "./checkoutState";
import { QuoteView } from "./QuoteView";
import { describeMethod, describePage, describeQuote } from "./testing/checkoutStandIns";

const show = prepareTestPage();

test.each([true, false])("buyers are promised notices by WhatsApp where it is connected: %s", (isConnected) => {
  const look = vi.spyOn(connectedServices, "isServiceConnected").mockReturnValue(isConnected);
  // The spy replaces a function of a shared module, so it is taken away even if an expectation
  // fails.
  onTestFinished(() => look.mockRestore());
  const page = describePage({ initialDeliveryMode: "pickup" });
  const checkout = createCheckout(page, {} as CheckoutServices);
  checkout.store.setState({
    status: "ready",
    quote: describeQuote(),
    methods: [describeMethod({ provider: "transfer" })],
  });
  show(<QuoteView checkout={checkout} page={page} onClose={() => {}} />);
  expect(document.body.textContent?.includes("Recibir avisos operativos por WhatsApp")).toBe(isConnected);
});

// The quote grants 8,000 on goods of 80,000. The rows leave all of it, none of it with a code,
// none of it without a code, and half of it, which loses the campaign's name.
test.each([
  { way: "transfer", subtotal: 72_000, promotionCode: "LUZ", text: /Subtotal.*80\.000Luz-.*8\.000Productos.*72\.000/ },
  { way: "the door, where a code", subtotal: 80_000, promotionCode: "LUZ", text: /^El código no aplica.*Productos/ },
  { way: "the door, where it", subtotal: 80_000, promotionCode: "", text: /^El descuento no aplica.*Productos/ },
  { way: "the door, where a smaller one", subtotal: 76_000, promotionCode: "", text: /Descuento-.*4\.000Productos/ },
])("a discount of 8.000 when one pays by $way counts: $subtotal", ({ subtotal, promotionCode, text }) => {
  // Pickup leaves out the carrier and the delivery line, so the text of the total begins with the
  // discount, as the patterns anchored with ^ expect.
  const page = describePage({ initialDeliveryMode: "pickup", promotionCode });
  const checkout = createCheckout(page, {} as CheckoutServices);
  const quote = describeQuote({ subtotal: 72_000, discountAmount: 8_000, promotion: { name: "Luz" } });
  const method = describeMethod({ id: "chosen", subtotal });
  checkout.store.setState({ status: "ready", quote, methods: [method], methodId: method.id });
  show(<QuoteView checkout={checkout} page={page} onClose={() => {}} />);
  expect(find("[aria-label=Total]").textContent).toMatch(text);
});
