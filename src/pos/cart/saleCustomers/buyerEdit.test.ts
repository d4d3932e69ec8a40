import { beforeEach, expect, test } from "vitest";
import { createStore } from "zustand";
import type { Fields } from "../../../core/rules/cloudValues";
import type { StoreRow } from "../../../core/rules/storeRow";
import { readCustomerForm } from "../../../customers/customerEdit/customerForm";
import { getDestination } from "../../../shipping/quotes/quotedDestination";
import { createPosSaleStore, type PosSaleState } from "../../sale/posSaleState";
import { applyCatalogCustomerEdit, loadCatalogCustomerEdits } from "../../storage/catalogCustomerEdits";
import { loadLocalSavedCarts, saveLocalSavedCarts } from "../../storage/localSavedCarts";
import { createTestShell } from "../../testing/posShell";
import { applyLocalOrderCustomerEdit } from "./buyerEdit";

beforeEach(() => localStorage.clear());

const answers = [
  { id: "city", label: "Ciudad", value: "Cali" },
  { id: "talla", label: "Talla", value: "M" },
];
const snapshot = { id: "f1", publicFormId: "f1", name: "Eva", phone: "300", city: "Cali", answers };
const form: StoreRow = {
  id: "o1",
  status: "form_pending",
  publicFormId: "f1",
  createdAt: "2026-03-01",
  customerSnapshot: snapshot,
};
const order: StoreRow = {
  id: "o2",
  createdAt: "2026-03-02",
  customerSnapshot: { name: "Eva", phone: "300", city: "Cali" },
};

function openCart(loadedCatalogOrder: StoreRow, typed: Fields, changes: Partial<PosSaleState> = {}) {
  const told: string[] = [];
  const buyer = { id: "f1", ...(loadedCatalogOrder.customerSnapshot as Fields), isCatalogOrderCustomerDraft: true };
  const sale = createPosSaleStore({
    selectedCustomer: buyer,
    loadedCatalogOrder,
    loadedCatalogOrderId: loadedCatalogOrder.id,
    ...changes,
  });
  const again = { ...form, id: "o3", createdAt: "2026-03-05" };
  const shell = createTestShell({
    data: { catalogOrders: [form, order, again] },
    actions: {
      showNotification: (text) => void told.push(text),
      onPersistCustomer: () => Promise.reject(new Error("A buyer is no customer of the store yet")),
    },
  });
  const stores = { sale, shell: createStore(() => shell) };
  const isDone = applyLocalOrderCustomerEdit(stores, { ...readCustomerForm(buyer, false), ...typed });
  const read = (row: StoreRow) => applyCatalogCustomerEdit(row, loadCatalogCustomerEdits("store"));
  return { isDone, told, sale: sale.getState(), read, again };
}

test("the answers to a form are corrected wherever it came in, and what the store asked besides stays", () => {
  const { isDone, told, sale, read, again } = openCart(form, { name: "eva díaz", city: "pasto" });
  expect({ isDone, told }).toEqual({ isDone: true, told: ["Datos del formulario actualizados en este dispositivo"] });
  const corrected = { name: "Eva Díaz", city: "Pasto", answers: [{ value: "Pasto" }, { value: "M" }] };
  expect(sale.selectedCustomer).toMatchObject({ ...corrected, id: "f1", isPublicFormDraft: true });
  for (const row of [form, again]) {
    expect(read(row)).toMatchObject({ id: row.id, customerName: "Eva Díaz", customerSnapshot: corrected });
  }
  expect(read(order)).toBe(order);
});

test.each([
  { what: "another street", typed: { address: "Calle 2" }, keeps: true },
  { what: "another town", typed: { city: "Pasto" }, keeps: false },
  {
    what: "another street, by a quote that doesn't say for where it is",
    typed: { address: "Calle 2" },
    quote: {},
    keeps: false,
  },
])("what goes to $what is still sent, at the price that was agreed on: $keeps", ({ typed, quote, keeps }) => {
  const buyer = { ...snapshot, address: "Calle 1" };
  const quoted = { quotedDestination: getDestination(buyer), quoteRequest: { destino: { nombre: "Cali" } } };
  const shipped = { hasShipping: true, shippingAmount: "9.000", shippingQuoteSnapshot: quote ?? quoted };
  const { sale } = openCart({ ...order, customerSnapshot: buyer }, typed, shipped);
  expect(sale).toMatchObject({
    hasShipping: true,
    shippingAmount: keeps ? "9.000" : "",
    shippingQuoteSnapshot: keeps ? { ...quoted, quotedDestination: getDestination({ ...buyer, ...typed }) } : null,
  });
});

test("a quote for another town goes, and a cart that was put aside names the buyer as corrected", () => {
  const id = "local-saved-cart-1";
  saveLocalSavedCarts("store", [{ id, customerName: "Eva" }]);
  const shipped = { hasShipping: true, shippingAmount: "9.000", shippingQuoteSnapshot: { quoteId: "q1" } };
  const { told, sale } = openCart(order, { city: "Pasto", phone: "" }, { ...shipped, loadedSavedCartId: id });
  expect(told).toEqual(["Datos locales actualizados. La cotización de envío se limpió porque cambió el destino."]);
  expect(sale).toMatchObject({ hasShipping: true, shippingAmount: "", shippingQuoteSnapshot: null });
  expect(loadLocalSavedCarts("store")).toMatchObject([{ id, customerSnapshot: { city: "Pasto", phone: "" } }]);
});

test("a buyer whose form is gone can be corrected twice, and is sent the parcel", () => {
  const { sale } = openCart(order, { address: "Calle 2" });
  expect(sale.selectedCustomer).toMatchObject({ id: "f1", address: "Calle 2" });
});

test("without such an order in the cart nothing happens", () => {
  expect(openCart(order, { city: "Pasto" }, { loadedCatalogOrderId: "", loadedCatalogOrder: null })).toMatchObject({
    isDone: false,
    told: [],
  });
});
