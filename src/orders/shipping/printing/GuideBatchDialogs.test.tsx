/*
 * Renders the batch question for two orders without guides and reads the text of the modal. One
 * buyer's customer record differs from the snapshot in the order, the other buyer has no record,
 * and only the first may be shown as redirected.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { prepareTestPage } from "../../../ui/controls/testing/testPage";
import { openTestDesk } from "../testing/shippingDesk";
import { GuideBatchDialogs } from "./GuideBatchDialogs";

vi.mock("../../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();

test("before guides are paid for, a parcel that goes elsewhere than its sale says stands out from the others", async () => {
  vi.stubGlobal("fetch", async () => new Response("[]"));
  const envios99 = { provider: "99envios", quoteId: "q1", quoteRequest: { AplicaContrapago: true } };
  const parcel = {
    storeId: "store",
    status: "pending_shipping",
    paymentMethod: "Contra entrega",
    shipping: { enabled: true, envios99 },
  };
  const town = { city: "CALI", department: "VALLE" };
  const eva = { id: "eva", name: "Eva Ruiz", address: "Calle 1", ...town };
  const luz = { id: "luz", name: "Luz Mora", address: "Calle 2", ...town };
  const orders = [
    { ...parcel, id: "o1", orderNumber: "QV-1", customerSnapshot: eva },
    { ...parcel, id: "o2", orderNumber: "QV-2", customerSnapshot: luz },
  ];
  // Only Luz has a customer record, and it says Carrera 9 where her order says Calle 2. The parcel
  // is therefore expected to go to Carrera 9, with Calle 2 listed as what the sale says.
  const customers = [{ ...luz, address: "Carrera 9" }];
  const { desk } = openTestDesk({ data: { orders, customers } });
  desk.state.setState({ guideBatchQuestion: "missing" });
  show(<GuideBatchDialogs desk={desk} />);
  // An empty async act lets effects and promises started by the render settle before the text is
  // read.
  await act(async () => {});
  const text = document.querySelector("[data-quorvi-modal-body]")?.textContent;
  expect(text).toContain("Pedido QV-2Luz MoraCarrera 9CALI - VALLEEn la venta dice otra cosaDirección: Calle 2");
  expect(text).toContain("Eva RuizCalle 1CALI");
  expect(text).not.toContain("Pedido QV-1");
});
