import { act } from "react";
import { expect, test, vi } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import { createTestShell } from "../../pos/testing/posShell";
import { click, find, findButton, prepareTestPage, scan } from "../../ui/controls/testing/testPage";
import { createOrderReader } from "../list/orderReader";
import type { ShippingShell } from "../shipping/shippingDesk";
import { openTestDesk } from "../shipping/testing/shippingDesk";
import { OrdersPage } from "./OrdersPage";

vi.mock("../../core/backend/backendAuth", () => ({ backendAuth: {} }));

const show = prepareTestPage();
const NOTHING: never[] = [];
const profile = { id: "ana", storeId: "store", name: "Ana", role: "master" } as const;
const shipping = { envios99: { provider: "99envios", guideNumber: "77", realGuideCreated: true } };
const orders = [
  { id: "o", orderNumber: "QV-7", customerName: "Eva", status: "pending_delivery" },
  { id: "p", orderNumber: "QV-6", customerName: "Luz", status: "pending_shipping", shipping },
];
const inventory = [{ id: "soap", name: "Jabón", barcode: "77020" }];
const sales = [
  { id: "v", orderNumber: "QV-8", customerName: "Juan", date: "2020-03-05" },
  { id: "w", orderNumber: "QV-9", customerName: "Eva", date: "2020-03-06", items: [{ name: "Jabón" }] },
];

function openFor(restoreOrderDetail: Fields | null, shippingShell?: ShippingShell) {
  vi.useFakeTimers();
  vi.stubGlobal("matchMedia", () => ({ matches: false }));
  const consume = vi.fn();
  const { actions, ...shell } = createTestShell({});
  show(
    <OrdersPage
      orders={orders}
      sales={sales}
      layaways={NOTHING}
      profiles={NOTHING}
      customers={NOTHING}
      activeInventory={inventory}
      activeStoreId="store"
      ordersOnDevice="whole"
      historyOnDevice="whole"
      storeName="Espiga"
      storeLogo={NOTHING}
      selectedProfile={profile}
      isMatrixAdmin={true}
      showNotification={vi.fn()}
      onReturnFromOrderDetail={vi.fn()}
      restoreOrderDetail={restoreOrderDetail}
      reader={createOrderReader()}
      shippingShell={shippingShell}
      shell={{
        ...shell,
        actions: {
          ...actions,
          setConfirmDialog: vi.fn(),
          onQueueOfflineDelivery: vi.fn(),
          onAddMadeToOrderPayment: vi.fn(),
          getTransferAccount: vi.fn(),
        },
      }}
      onRestoreOrderDetailConsumed={consume}
    />,
  );
  return consume;
}

const readDetail = () => document.querySelector("[data-quorvi-modal-body]")?.textContent ?? "";

test("an order that a notification tells of opens at once, and what else its buyer has follows", () => {
  expect(openFor({ orderId: "o", notificationOpen: true })).toHaveBeenCalled();
  expect(readDetail()).toContain("Eva");
  expect(readDetail()).toContain("Historial de pedidos Cargando ventas anteriores...");
  act(() => vi.runAllTimers());
  expect(readDetail()).toContain("Historial de pedidos 2");
});

test.each([
  { hasEnvios99: true, offers: ["Acciones 99Envios", "Gestionar envío", "Ver guía"] },
  { hasEnvios99: false, offers: ["Ver guía"] },
])("a guide stays in sight where 99Envios sends nothing: $offers", ({ hasEnvios99, offers }) => {
  const { desk } = openTestDesk({ settings: { hasEnvios99 } });
  openFor({ id: "p", openActionsMenu: true }, desk.shell.getState());
  act(() => vi.runAllTimers());
  const shown = [...document.querySelectorAll("button, [role=menuitem]")].map(
    (button) => button.getAttribute("aria-label") ?? button.textContent ?? "",
  );
  const ofCarrier = ["Acciones 99Envios", "Gestionar envío", "Ver guía"];
  expect(ofCarrier.filter((label) => shown.includes(label))).toEqual(offers);
});

test("an old sale opens once the sales of years are read", () => {
  const consume = openFor({ id: "v", orderNumber: "QV-8", sourceType: "sale" });
  expect(consume).not.toHaveBeenCalled();
  act(() => vi.runAllTimers());
  expect(readDetail()).toContain("Juan");
});

test("a code that is read among all orders finds the sales with its product", () => {
  openFor(null);
  click(findButton("Todos los pedidos"));
  // The list comes first, and then what a search needs of it.
  for (const _part of [1, 2]) act(() => vi.runAllTimers());
  scan("77020");
  expect(find<HTMLInputElement>("[role=dialog] [type=search]").value).toBe("Jabón");
  expect(readDetail()).toContain("QV-9");
  expect(readDetail()).not.toContain("QV-8");
});

test("where a filter finds nothing, one press shows all orders again", () => {
  openFor(null);
  for (const name of ["Todos los pedidos", "Anulados"]) click(findButton(name));
  act(() => vi.runAllTimers());
  expect(readDetail()).toContain("No hay pedidos con este estado.");
  click(findButton("Ver todo"));
  act(() => vi.runAllTimers());
  expect(readDetail()).toContain("QV-8");
});
