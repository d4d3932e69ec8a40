import "fake-indexeddb/auto";
import { expect, test, vi } from "vitest";
import { listOutboxOperations } from "../../../local-first/outbox";
import { createPosSaleStore } from "../../sale/posSaleState";
import type { SaleInCommit } from "../../sale/saleInCommit";
import { createTestShell } from "../../testing/posShell";
import { consumeLoadedSaleSources } from "./cartSources";

test("whose answers were put to a reserved order leave the inbox with it", async () => {
  vi.stubGlobal("navigator", { ...navigator, onLine: false });
  const order = { id: "o1", inventoryReservationState: "reserved", items: [{ productId: "soap", quantity: 1 }] };
  const form = { id: "form-f1", source: "public_customer_form", publicFormId: "f1", customerName: "Nora" };
  const other = { ...form, id: "form-f2", publicFormId: "f2", customerName: "Eva" };
  const closed: string[] = [];
  const shell = createTestShell({
    data: { catalogOrders: [order, form, other] },
    settings: { activeStoreId: "s1", shippingOwnerUid: "ana" },
    actions: { onCatalogOrderDeleted: (id) => void closed.push(id) },
  });
  const sale = createPosSaleStore({
    loadedCatalogOrderId: "o1",
    loadedCatalogOrder: order,
    selectedCustomer: { id: "f1", name: "Nora", isPublicFormDraft: true },
  }).getState();
  await consumeLoadedSaleSources({ sale, shell } as SaleInCommit, { cleanup: {} } as never);
  vi.unstubAllGlobals();
  expect(closed).toEqual(["o1", "form-f1"]);
  const sent = (await listOutboxOperations({ storeId: "s1" })).map(({ payload }) => payload);
  expect(sent).toMatchObject([
    { orderIds: ["o1"], reservedOrderIds: ["o1"], publicFormIds: [] },
    { orderIds: ["form-f1"], reservedOrderIds: [], publicFormIds: ["f1"] },
  ]);
});
