import { expect, onTestFinished, test, vi } from "vitest";
import * as connectedServices from "../../../core/settings/connectedServices";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { type CheckoutServices, createCheckout } from "./checkoutState";
import { QuoteView } from "./QuoteView";
import { describeMethod, describePage, describeQuote } from "./testing/checkoutStandIns";

const show = prepareTestPage();

test.each([true, false])("buyers are promised notices by WhatsApp where it is connected: %s", (isConnected) => {
  const look = vi.spyOn(connectedServices, "isServiceConnected").mockReturnValue(isConnected);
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
