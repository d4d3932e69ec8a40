/*
 * Renders the shipping panel on a test desk and checks that the choice to note a guide as made
 * elsewhere depends on a chosen carrier. The panel is opened and changed through the desk's state,
 * as the page does it, and the text of the document is compared before and after.
 */
import { act } from "react";
import { beforeEach, expect, test, vi } from "vitest";
import { useStore } from "zustand";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import type { ShippingDesk } from "../shippingDesk";
import { openTestDesk } from "../testing/shippingDesk";
import OrderShippingPanel from "./OrderShippingPanel";
import { openOrderShippingPanel, updatePanel } from "./shippingPanelState";

// Vitest lifts this above the imports, so the real module is never loaded.
vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();
beforeEach(() => {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  vi.stubGlobal("fetch", async () => new Response("[]"));
});

/**
 * Subscribes to the desk, so that updatePanel leads to a new render.
 */
function Panel({ desk }: { desk: ShippingDesk }) {
  const panel = useStore(desk.state, (state) => state.panel);
  return panel && <OrderShippingPanel desk={desk} panel={panel} />;
}

test("a guide can be noted as made elsewhere as soon as its carrier is chosen", async () => {
  const order = { id: "o1", storeId: "store", status: "pending_shipping", paymentMethod: "Efectivo", total: 82_000 };
  const typed = { ...order, shipping: { enabled: true, amount: 12_000 } };
  const { desk } = openTestDesk({ data: { orders: [typed] } });
  openOrderShippingPanel(desk, typed);
  show(<Panel desk={desk} />);
  // Lets effects and promises begun by the first render finish.
  await act(async () => {});
  expect(document.body.textContent).not.toContain("Guia generada fuera de Quorvi");
  const quoteSnapshot = { provider: "99envios", quoteId: "q1", carrierName: "TCC", estimatedPrice: 14_000 };
  act(() => updatePanel(desk, "o1", { quoteSnapshot }));
  expect(document.body.textContent).toContain("Guia generada fuera de Quorvi");
});
