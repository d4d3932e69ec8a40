import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import { createPosSaleStore } from "../sale/posSaleState";
import { createTestShell } from "../testing/posShell";
import { confirmCatalogTransfer } from "./confirmCatalogTransfer";
import { loadCatalogOrderIntoCart } from "./loadCatalogOrder";

vi.mock("../../core/backend/backendClients", () => ({ catalogClient: { confirmTransfer: async () => ({}) } }));
vi.mock("../../core/backend/writeNow", () => ({ transactNow: async () => {} }));

test("a buyer's goods leave the cart once their transfer has come, and what was added to them stays", async () => {
  const order = {
    id: "o1",
    source: "catalog_payment_transfer",
    paymentStatus: "awaiting_manual_transfer",
    catalogPayment: { sessionId: "t1" },
    items: [{ productId: "soap", name: "Jabón", quantity: 2, price: 9_000 }],
  };
  const stores = { sale: createPosSaleStore(), shell: createStore(() => createTestShell({})) };
  loadCatalogOrderIntoCart(stores, order);
  const salt = { id: "salt", productId: "salt", name: "Sal", price: 2_000, cost: 0, quantity: 1 };
  stores.sale.setState(({ cart }) => ({ cart: [...cart, salt] }));
  await confirmCatalogTransfer(stores, order);
  expect(stores.sale.getState()).toMatchObject({ cart: [salt], loadedCatalogOrderId: "", selectedCustomer: null });
});
