/*
 * Checks what the cart holds after a recorded sale, order or store credit is loaded for editing,
 * and which records are turned away. Most tests go through one helper that loads a transaction
 * into a fresh sale store and hands back the resulting state with the spied actions. The free
 * shipping cases first build a real record from a cart and then load it, so that writing and
 * reading are tested against each other.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { StoreRow } from "../../../core/rules/storeRow";
import { createPosSaleStore } from "../../sale/posSaleState";
import type { PosShell } from "../../sale/posShell";
import { readSaleInCommit } from "../../sale/saleInCommit";
import { createTestShell } from "../../testing/posShell";
import { buildSaleRecord } from "../saleRecord";
import { loadTransactionForEdit } from "./transactionEditLoader";

/**
 * Costs 3,500 now and has 4 in stock. The sales below sold it at 3,000, which shows whether the
 * agreed price or today's is used.
 */
const soap = { id: "soap", storeId: "store", name: "Jabón", price: 3_500, cost: 1_000, stock: 4 };
const eva = { id: "c1", name: "Eva" };
const creditOrder = { id: "o1", orderNote: "Timbre 2" };

function load(transaction: Partial<StoreRow>, message?: string) {
  const actions = { showNotification: vi.fn(), onOpenOrders: vi.fn() };
  const known = { activeInventory: [soap], activeCustomers: [eva], orders: [creditOrder] };
  const data = known as unknown as PosShell["data"];
  // Starts with a saved cart and an open dialog, so that a successful load can be seen to clear
  // both and a refused one to leave the saved cart's id alone.
  const sale = createPosSaleStore({ loadedSavedCartId: "saved", dialog: "quotation" });
  const shell = createStore(() => createTestShell({ data, actions }));
  loadTransactionForEdit({ sale, shell }, { id: "v1", items: [], ...transaction }, { message });
  return { state: sale.getState(), ...actions };
}

// The 3 units sold count as available again, so 4 in stock become 7. The extra profit of 499.6 is
// rounded to 500, and the shipping amount turns into text, as the cart's field holds it.
test("a sale comes back as it was agreed on", () => {
  const { state, showNotification } = load({
    items: [{ productId: "soap", name: "Jabón", price: 3_000, quantity: 3 }],
    customerId: "c1",
    paymentMethod: "Transferencia",
    paymentWalletId: "bancolombia",
    discountPercent: 10,
    extraProfitAmount: 499.6,
    note: "Sin bolsa",
    shipping: { amount: 8_000, envios99: { quoteId: "q1" } },
  });
  expect(state).toMatchObject({
    cart: [{ id: "soap", price: 3_000, quantity: 3, stock: 7 }],
    selectedCustomer: eva,
    paymentMethod: "Transferencia",
    financeWalletId: "bancolombia",
    discountPercent: 10,
    extraProfitAmount: 500,
    orderNote: "Sin bolsa",
    hasShipping: true,
    shippingAmount: "8000",
    shippingQuoteSnapshot: { quoteId: "q1" },
    loadedSavedCartId: "",
    dialog: null,
    editingLayaway: { id: "v1", transactionKind: "sale" },
  });
  expect(showNotification).toHaveBeenCalledWith("Venta cargada para editar. Al procesar se actualizara la original.");
});

// In each row 4 units at 3,500 make 14,000, and 25% of that is 3,500, exactly the shipping. The
// amounts alone therefore can't tell free shipping from a typed discount, and the third row fails
// if the loader goes by them. The store's own setting comes back as the cart's flag.
test.each([
  { what: "this sale is sent for nothing", isFree: true, freeForAll: false, isFreeLater: true },
  { what: "the store sends everything for nothing", isFree: false, freeForAll: true, isFreeLater: true },
  { what: "a typed discount is as much as the shipping", isFree: false, freeForAll: false, isFreeLater: false },
])("where $what, it is still so when the sale is changed", ({ isFree, freeForAll, isFreeLater }) => {
  const cart = [{ ...soap, quantity: 4 }];
  const shipped = { hasShipping: true, shippingAmount: "3500", discountPercent: 25 };
  const sold = createPosSaleStore({ cart, ...shipped, cartFreeShippingEnabled: isFree }).getState();
  const shell = createTestShell({ settings: { freeShippingEnabled: freeForAll } });
  const attempt = { clientMutationId: "v1", orderNumber: "QV-1", startedAt: "2026-03-05T15:00:00.000Z" };
  const record = buildSaleRecord(readSaleInCommit(sold, shell), attempt);
  expect(load({ ...record }).state).toMatchObject({ ...shipped, cartFreeShippingEnabled: isFreeLater });
});

// Written by hand with nothing but amounts, unlike the records built above. Here a discount equal
// to the shipping, 3,500 on both sides, does count as free shipping.
test("what an older version sent for nothing still is, though others pay for it by now", () => {
  const shipping = { enabled: true, amount: 3_500 };
  const { state } = load({ subtotal: 14_000, discountAmount: 3_500, discountPercent: 25, shipping });
  expect(state.cartFreeShippingEnabled).toBe(true);
});

// Applied to everything, the recorded 17% would take off 7,818 instead of 6,000. The loaded
// percentage must also keep its fraction, since a plain 13% gives 5,979.
test("what a campaign took off a part of the goods isn't taken off all of them", () => {
  const { state } = load({
    subtotal: 45_990,
    discountAmount: 6_000,
    discountPercent: 17,
    promotionCampaign: { id: "mothers-day" },
  });
  expect(Math.round((45_990 * state.discountPercent) / 100)).toBe(6_000);
});

// The campaign id on a sold item decides for the whole cart, including goods that are added during
// the change.
test.each([
  { soldAt: "a campaign's price", promotionCampaignId: "june", decision: "apply" },
  { soldAt: "its own price", promotionCampaignId: undefined, decision: "skip" },
])("what is swapped for goods at $soldAt is sold as they were", ({ promotionCampaignId, decision }) => {
  const { state } = load({ items: [{ productId: "soap", price: 3_000, quantity: 1, promotionCampaignId }] });
  expect(state.cartCampaignDecision).toBe(decision);
});

test("its own units can be sold again, and money that was paid in cash has no account for transfers", () => {
  const { state } = load({
    items: [{ productId: "soap", name: "Jabón", price: 3_000, quantity: 3 }],
    paymentMethod: "Efectivo",
    financeWalletId: "cash",
  });
  expect(state).toMatchObject({ cart: [{ stock: 7 }], financeWalletId: "" });
});

// The recorded cash payment is replaced, because the kind of transaction settles how an order is
// paid.
test("an order for which an older version let another way to pay be chosen is paid at the door again", () => {
  const { state } = load({ transactionKind: "order", paymentMethod: "Efectivo" });
  expect(state.paymentMethod).toBe("Contra entrega");
});

// The note isn't on the store credit itself but is found through orderId among the shell's orders.
// Terms become text, with "0" for a missing down payment or installment value. The recorded cash
// gives way to store credit, and a message passed by the caller replaces the usual one.
test("store credit comes with its terms and its order's note, and keeps its method", () => {
  const { state, showNotification } = load(
    { transactionKind: "layaway", orderId: "o1", paymentMethod: "Efectivo", installments: 3, dueDate: "2026-04-01" },
    "Listo.",
  );
  expect(state).toMatchObject({
    paymentMethod: "Fiado",
    isCreditApplied: true,
    orderNote: "Timbre 2",
    fiadoDetails: { downPayment: "0", installments: "3", installmentValue: "0", reminderDate: "2026-04-01" },
    editingLayaway: { transactionKind: "layaway", layawaySnapshot: { installments: 3 } },
  });
  expect(showNotification).toHaveBeenCalledWith("Listo.");
});

// A refusal has to leave the cart as it was, so the saved cart's id must survive. The reasons are
// matched by their beginnings, and both spellings of a voided status are covered. The table's bill
// is the one case that also opens the orders.
test.each([
  { what: "a voided sale", transaction: { status: "Canceled" }, reason: /^La venta vinculada esta anulada/ },
  { what: "a voided order", transaction: { transactionKind: "order", status: "Anulado" }, reason: /^Los pedidos anul/ },
  {
    what: "an order that was paid in part",
    transaction: { transactionKind: "order", madeToOrderDownPayment: { enabled: true, amount: 5_000 } },
    reason: /^Los pedidos con abonos/,
  },
  {
    what: "an order whose parcel has a guide",
    transaction: { transactionKind: "order", shipping: { guideNumber: "77" } },
    reason: /^Este pedido ya tiene guia 99Envios/,
  },
  {
    what: "a sale that the cloud doesn't have",
    transaction: { localFirst: { pendingSync: true, status: "conflict" } },
    reason: /^Editar ventas existentes requiere conexion/,
  },
  { what: "a table's bill", transaction: { restaurantMode: true }, reason: /^Las cuentas y comandas/ },
])("$what isn't loaded", ({ transaction, reason }) => {
  const { state, showNotification, onOpenOrders } = load(transaction);
  expect(state).toMatchObject({ editingLayaway: null, loadedSavedCartId: "saved" });
  expect(showNotification).toHaveBeenCalledWith(expect.stringMatching(reason), "error");
  expect(onOpenOrders).toHaveBeenCalledTimes("restaurantMode" in transaction ? 1 : 0);
});

// The cart holds the identity of a sale whose outcome is unknown. Loading another record over it
// would lose the mark by which that sale can be recognised, so nothing is loaded. It builds its
// own store because the helper's has no identity.
test("a sale that the cloud hasn't answered keeps its place in the cart", () => {
  const identity = { mark: "m", orderNumber: "QV-1", startedAt: "1", isUnanswered: true };
  const sale = createPosSaleStore({ identity });
  loadTransactionForEdit({ sale, shell: createStore(() => createTestShell()) }, { id: "v1", items: [] });
  expect(sale.getState()).toMatchObject({ identity, editingLayaway: null });
});
