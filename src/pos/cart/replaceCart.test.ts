import { expect, test } from "vitest";
import { createStore } from "zustand";
import type { SaleItem } from "../../sales/records/saleItems";
import type { ConfirmRequest } from "../../ui/feedback/GlobalConfirmDialog";
import { loadTransactionForEdit } from "../commit/corrections/transactionEditLoader";
import { loadApprovedDiscountRequest } from "../history/loadApprovedDiscountRequest";
import { loadCatalogOrderIntoCart } from "../inbox/loadCatalogOrder";
import { createPosSaleStore, type PosStores } from "../sale/posSaleState";
import { loadSavedCartIntoCart } from "../savedCarts/loadSavedCart";
import { createTestShell } from "../testing/posShell";
import type { DiscountRequest } from "./discounts/discountRequest";

const line = (name: string): SaleItem => ({ id: name, productId: name, name, price: 3_000, cost: 0, quantity: 1 });
const request = { id: "r1", status: "approved", cartItems: [line("Café")] } as Partial<DiscountRequest>;

const ways: { what: string; load: (stores: PosStores) => unknown }[] = [
  { what: "a saved cart", load: (stores) => loadSavedCartIntoCart(stores, { id: "s1", cartItems: [line("Café")] }) },
  {
    what: "a buyer's order",
    load: (stores) =>
      loadCatalogOrderIntoCart(stores, { id: "o1", items: [line("Café")] }, { fromDeletedHistory: true }),
  },
  { what: "an approved discount", load: (stores) => loadApprovedDiscountRequest(stores, request as DiscountRequest) },
  { what: "a sale to change", load: (stores) => loadTransactionForEdit(stores, { id: "v1", items: [line("Café")] }) },
];

test.each(ways)("$what takes the place of a cart that would be lost only once somebody agrees", ({ load }) => {
  const questions: ConfirmRequest[] = [];
  const sale = createPosSaleStore({ cart: [line("Jabón")] });
  const actions = { setConfirmDialog: (question: ConfirmRequest) => void questions.push(question) };
  const stores = { sale, shell: createStore(() => createTestShell({ actions })) };
  const readNames = () => sale.getState().cart.map(({ name }) => name);

  load(stores);
  expect(readNames()).toEqual(["Jabón"]);
  questions[0]?.action?.();
  expect(readNames()).toEqual(["Café"]);
  expect(questions).toHaveLength(1);

  // A cart that nobody has changed still lies where it came from.
  load(stores);
  expect(questions).toHaveLength(1);
  sale.setState(({ cart }) => ({ cart: [...cart, line("Sal")] }));
  load(stores);
  expect(questions).toHaveLength(2);
  expect(readNames()).toEqual(["Café", "Sal"]);
});
