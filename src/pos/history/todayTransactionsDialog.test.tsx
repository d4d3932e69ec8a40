/*
 * Mounts the sale dialogs and the code reader over a made-up shop, and checks what a cashier sees
 * and may do in the list of today's transactions. The tests open the list through one helper,
 * which hands back the sale store and the spied actions, so that a test can act on the page and
 * then look at both. The clock's date is pinned around noon, because the list holds one day's
 * transactions and the samples have to fall on it.
 */
import { act } from "react";
import { expect, test, vi } from "vitest";
import { click, find, findButton, insert, prepareTestPage, scan } from "../../ui/controls/testing/testPage";
import { SaleDialogs } from "../SaleDialogs";
import { createPosSaleStore } from "../sale/posSaleState";
import type { PosData } from "../sale/posShell";
import { CodeReader } from "../scanning/CodeReader";
import { PosSaleProvider } from "../state/PosSaleProvider";
import { createTestShell } from "../testing/posShell";

const show = prepareTestPage();

/** An hour before it was the same day. */
vi.useFakeTimers({ now: new Date().setHours(12), toFake: ["Date"] });
/**
 * Setting the hour keeps the minutes: at 00:20 the pinned clock says 12:20 and this is 11:20 of
 * the same day. By the real clock it would be 23:20 of the day before, and the sale would be
 * missing from the list.
 */
const anHourAgo = new Date(Date.now() - 3_600_000).toISOString();
const sold = { id: "v1", storeId: "store", sellerId: "luis", date: anHourAgo, total: 5_000, items: [] };

/** As a cashier sees it. */
function openList(data: Partial<PosData>, { isOnline = true } = {}) {
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  // The store begins with the dialog open, so no test has to find its way there first.
  const sale = createPosSaleStore({ dialog: "today-transactions" });
  const actions = { showNotification: vi.fn(), onEditOrderAtDoor: vi.fn() };
  const shell = createTestShell({
    data,
    settings: { isOnline, selectedProfile: { id: "luis", storeId: "store", name: "Luis", role: "sales" } },
    actions,
  });
  show(
    <PosSaleProvider sale={sale} shell={shell}>
      <CodeReader />
      <SaleDialogs />
    </PosSaleProvider>,
  );
  return { sale, ...actions };
}

test("what somebody writes to an administrator is still there after the list was closed by mistake", () => {
  const { sale } = openList({ allSales: [sold] });
  const observation = () => find<HTMLTextAreaElement>('[aria-label="Observación para el administrador"]');
  insert(observation(), "Cobré dos veces");
  click(findButton("Cerrar"));
  // The field is looked up again after this, since `observation` is a function: the element typed
  // into before may be gone with the closed dialog.
  act(() => sale.setState({ dialog: "today-transactions" }));
  expect(observation().value).toBe("Cobré dos veces");
});

test("what is read there was brought back: the list shows where it was sold, and nothing comes into the cart", () => {
  const soap = { id: "soap", name: "Jabón", price: 3_000, stock: 3, barcode: "77020" };
  const salt = { id: "salt", name: "Sal", price: 1_000, stock: 3, barcode: "77021" };
  const soldSoap = { ...sold, id: "v2", total: 3_000, items: [{ ...soap, quantity: 1 }] };
  const { sale, showNotification } = openList({ allSales: [sold, soldSoap], activeInventory: [soap, salt] });
  const listTotals = () => [...document.querySelectorAll("[role=dialog] li > div > div > p")].map((p) => p.textContent);
  expect(listTotals()).toHaveLength(2);
  // Just `soldSoap` has soap among its items; `sold` has none at all, so one total of 3.000 has to
  // remain.
  scan("77020");
  expect(listTotals()).toEqual(["$\u00a03.000"]);
  // Salt is in the inventory but in neither transaction, so the list names the product instead of
  // calling the code unknown.
  scan("77021");
  expect(document.body.textContent).toContain("Ninguna de estas transacciones tiene Sal.");
  click(findButton("Ver todo"));
  expect(listTotals()).toHaveLength(2);
  // No product has this code. "Exactly once" also proves that the two scans before it notified
  // nobody.
  scan("99999");
  expect(showNotification).toHaveBeenCalledExactlyOnceWith(expect.stringContaining("99999"), "error");
  expect(sale.getState()).toMatchObject({ cart: [], unknownCodes: [] });
});

test("without a network, what has to wait for it is refused before somebody begins", () => {
  // Dated at the pinned moment, so the cashier could void it alone: the outside payment and the
  // missing network are what refuse it.
  const paidOnline = { ...sold, date: new Date().toISOString(), paymentProvider: "mercadopago" };
  const { showNotification } = openList({ allSales: [paidOnline] }, { isOnline: false });
  click(findButton("Eliminar"));
  expect(showNotification).toHaveBeenLastCalledWith(
    expect.stringMatching(/^Esta operación tiene pago externo/),
    "error",
  );
  expect(document.body.textContent).not.toContain("Justificacion obligatoria");
  expect(findButton("Editar (con internet)").disabled).toBe(true);
});

test("a cashier changes an order without the cart, unless a carrier has it", () => {
  const order = { ...sold, id: "o1", status: "pending_delivery", paymentMethod: "Contra entrega" };
  const { showNotification } = openList({ orders: [{ ...order, shipping: { guideNumber: "77" } }] });
  click(findButton("Editar pedido"));
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(/ya tiene guia/), "error");

  const { onEditOrderAtDoor } = openList({ orders: [order] });
  click(findButton("Editar pedido"));
  // The order was given without a `sourceType`; it has to be added on the way to the action.
  expect(onEditOrderAtDoor).toHaveBeenCalledWith(expect.objectContaining({ id: "o1", sourceType: "order" }));
});
