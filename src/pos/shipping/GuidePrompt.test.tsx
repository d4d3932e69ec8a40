/*
 * Tests when the question about a shipping guide appears after a sale, and what a remembered
 * answer does to later sales. Each till is opened with a store id of its own: answers are
 * remembered by store, so one test's choice doesn't reach the next.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { OrderRecord } from "../../sales/records/saleRecords";
import { click, find, findButton, prepareTestPage } from "../../ui/controls/testing/testPage";
import { createPosSaleStore } from "../sale/posSaleState";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";
import { GuidePrompt } from "./GuidePrompt";
import { describeWaitingGuide, offerPostSaleGuide } from "./postSaleGuide";

const show = prepareTestPage();

const shipping = { envios99: { provider: "99envios", quoteId: "7" } };
const order = { id: "order-1", orderNumber: "QV-1", status: "pending_shipping", shipping } as unknown as OrderRecord;

/**
 * Renders the prompt and returns the means to sell. The offer goes through the same function that
 * the till uses, so its own conditions are tested as well.
 */
function openTill(activeStoreId: string, canOpenOrders = true) {
  const onAutoGenerateShippingGuide = vi.fn();
  const shell = createTestShell({
    settings: { activeStoreId, canOpenOrders },
    actions: { onAutoGenerateShippingGuide },
  });
  const sale = createPosSaleStore();
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <GuidePrompt />
    </PosSaleProvider>,
  );
  const stores = { sale, shell: createStore(() => shell) };
  const sell = (sold = order) => act(() => offerPostSaleGuide(stores, sold));
  return { sale, stores, sell, onAutoGenerateShippingGuide };
}

const isAsked = () => document.querySelector('[role="dialog"]') !== null;

test("whoever always wants the guide is asked once; it comes after the receipt", () => {
  const { sale, sell, onAutoGenerateShippingGuide } = openTill("always");
  // An order without a 99Envios quote gives no reason to ask.
  sell({ ...order, shipping: {} } as OrderRecord);
  expect(isAsked()).toBe(false);
  sell();
  // The second checkbox remembers the choice, here to generate.
  click(find("label:nth-of-type(2)"));
  click(findButton("Generar guia"));
  const request = { orderId: "order-1", orderNumber: "QV-1", requestedAt: expect.any(Number) };
  expect(onAutoGenerateShippingGuide).toHaveBeenCalledExactlyOnceWith(request);

  // An open receipt holds the second order back. Once it is gone, the guide is requested without a
  // question, since the answer is remembered.
  act(() => sale.setState({ pendingReceipt: { orderNumber: "QV-2" } as never }));
  sell({ ...order, id: "order-2" });
  expect(onAutoGenerateShippingGuide).toHaveBeenCalledTimes(1);
  act(() => sale.setState({ pendingReceipt: null }));
  expect(isAsked()).toBe(false);
  expect(onAutoGenerateShippingGuide).toHaveBeenLastCalledWith({ ...request, orderId: "order-2" });
});

test("whoever wants no more questions gets none", () => {
  const { sell, onAutoGenerateShippingGuide } = openTill("never");
  sell();
  // Cancelling with no box ticked declines this one guide only, so the next sale asks again.
  click(findButton("Cancelar"));
  sell();
  // The first checkbox ends the questions. Cancelling with it ticked stores the refusal, and the
  // third sale stays silent.
  click(find("label"));
  click(findButton("Cancelar"));
  sell();
  expect(isAsked()).toBe(false);
  expect(onAutoGenerateShippingGuide).not.toHaveBeenCalled();
});

test("whoever can't open the orders isn't asked, and reads that the guide waits there", () => {
  const { stores, sell } = openTill("cashier", false);
  sell();
  expect(isAsked()).toBe(false);
  expect(describeWaitingGuide(stores, order)).toMatch("pendiente en Pedidos");
  expect(describeWaitingGuide(stores, { ...order, shipping: {} } as OrderRecord)).toBe("");
  // Somebody who may open the orders gets the question instead, so there is nothing to tell them
  // about a waiting guide.
  expect(describeWaitingGuide(openTill("manager").stores, order)).toBe("");
});
