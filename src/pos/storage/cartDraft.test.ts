import { afterEach, expect, test, vi } from "vitest";
import { toFields } from "../../core/rules/cloudValues";
import { inCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import { buildCustomOrderFromItems } from "../../sales/customOrders/customOrder";
import { getCustomOrderPaidAmount } from "../../sales/customOrders/customOrderState";
import { isWorkWithOpenAdvance } from "../../sales/records/orderEditGuards";
import { type CartFields, type EditedTransaction, emptyCreditDetails } from "../sale/posSaleState";
import { getCartDraftStorageKey, loadCartDraft, saveCartDraft } from "./cartDraft";
import { noteEndedCart } from "./endedCarts";

const SCOPE = "ana:s1:p1";
const key = getCartDraftStorageKey(SCOPE);
const soap = { id: "soap", name: "Jabón", price: 3_000, cost: 0, quantity: 2 };
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString();
afterEach(() => {
  localStorage.clear();
  sessionStorage.clear();
});

test.each<{ name: string; draft: Partial<CartFields>; isKept: boolean }>([
  { name: "a line", draft: { cart: [soap] }, isKept: true },
  { name: "another way to pay", draft: { paymentMethod: "Tarjeta" }, isKept: true },
  { name: "the usual way to pay", draft: { paymentMethod: "Efectivo" }, isKept: false },
  { name: "one installment", draft: { fiadoDetails: emptyCreditDetails }, isKept: false },
  { name: "two installments", draft: { fiadoDetails: { ...emptyCreditDetails, installments: "2" } }, isKept: true },
])("of a sale with nothing but $name something is worth keeping: $isKept", ({ draft, isKept }) => {
  localStorage.setItem(key, "{}");
  saveCartDraft(SCOPE, draft);
  expect(localStorage.getItem(key) !== null).toBe(isKept);
});

test("a stored sale comes back within its limits, and with the buyer's order that it was filled from", () => {
  const identity = { mark: "m1", orderNumber: "QV-1", startedAt: "2026-03-05", isUnanswered: true };
  const sale = { cart: [soap], identity, loadedCatalogOrderId: "o1", loadedCatalogOrder: { id: "o1" } };
  saveCartDraft(SCOPE, { ...sale, orderNote: "n".repeat(600), discountPercent: 130 });
  expect(loadCartDraft(SCOPE)).toMatchObject({
    cart: [soap],
    identity,
    orderNote: "n".repeat(500),
    loadedCatalogOrderId: "",
    loadedCatalogOrder: { id: "o1" },
    discountPercent: 100,
  });
});

test.each([
  { quotedAt: daysAgo(2), shipping: { hasShipping: false, shippingAmount: "", shippingQuoteSnapshot: null } },
  { quotedAt: daysAgo(0), shipping: { hasShipping: true, shippingAmount: "9.000" } },
])("the shipping of a quote from $quotedAt: $shipping", ({ quotedAt, shipping }) => {
  const shippingQuoteSnapshot = { provider: "99envios", quotedAt };
  saveCartDraft(SCOPE, { cart: [soap], hasShipping: true, shippingAmount: "9.000", shippingQuoteSnapshot });
  expect(loadCartDraft(SCOPE)).toMatchObject({ cart: [soap], ...shipping });
});

test.each([
  { currency: EUROS, read: "50000" },
  { currency: { ...EUROS, decimalPlaces: 3 }, read: "50.000" },
  { currency: undefined, read: "50.000" },
])("fifty thousand that was typed in whole money is $read where money has $currency.decimalPlaces decimals", (one) => {
  saveCartDraft(SCOPE, { cart: [soap], cashReceived: "50.000", downPaymentOrderDraft: "50.000" });
  const draft = inCurrency(one.currency, () => loadCartDraft(SCOPE));
  expect(draft).toMatchObject({ cashReceived: one.read, downPaymentOrderDraft: one.read });
});

test("after a reload each of two windows finds its own cart, unless that one ended in the other meanwhile", () => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const salt = { ...soap, id: "salt", name: "Sal" };
  const identity = { mark: "m1", orderNumber: "", startedAt: "" };
  saveCartDraft(SCOPE, { cart: [soap], identity });
  const firstWindow = sessionStorage.getItem(key) ?? "";
  saveCartDraft(SCOPE, { cart: [salt], identity: { ...identity, mark: "m2" } });

  sessionStorage.setItem(key, firstWindow);
  expect(loadCartDraft(SCOPE)?.cart).toMatchObject([soap]);
  vi.advanceTimersByTime(1_000);
  noteEndedCart(SCOPE, "m1");
  vi.advanceTimersByTime(1_000);
  expect(loadCartDraft(SCOPE)?.cart).toMatchObject([salt]);
  // From now on it is this window's too.
  localStorage.clear();
  expect(loadCartDraft(SCOPE)?.cart).toMatchObject([salt]);
  noteEndedCart(SCOPE, "m1");
  vi.advanceTimersByTime(1_000);
  // Somebody went on with it here.
  saveCartDraft(SCOPE, { cart: [soap], identity });
  expect(loadCartDraft(SCOPE)?.cart).toMatchObject([soap]);
  vi.useRealTimers();
});

test.each([
  { name: "one from last week", stored: JSON.stringify({ cart: [soap], updatedAt: daysAgo(7.01) }) },
  { name: "one without a date", stored: JSON.stringify({ cart: [soap] }) },
  { name: "one that can't be read", stored: "{" },
])("$name is removed", ({ stored }) => {
  localStorage.setItem(key, stored);
  expect(loadCartDraft(SCOPE)).toBeNull();
  expect(localStorage.getItem(key)).toBeNull();
});

test("one from six days ago still counts", () => {
  localStorage.setItem(key, JSON.stringify({ cart: [soap], updatedAt: daysAgo(6) }));
  expect(loadCartDraft(SCOPE)?.cart).toHaveLength(1);
});

test("nothing is kept for nobody, or for no store", () => {
  saveCartDraft("ana:none:p1", { cart: [soap] });
  saveCartDraft("", { cart: [soap] });
  expect(localStorage).toHaveLength(0);
  saveCartDraft("anon:s1:p1", { cart: [soap] });
  expect(localStorage).toHaveLength(1);
});

test("after a reload the baker still gets the tasks of a cake", () => {
  const cake = {
    ...soap,
    name: "Torta",
    madeToOrder: true,
    madeToOrderChecklist: [{ id: "t1", text: "Hornear", done: false, order: 0 }],
  };
  saveCartDraft(SCOPE, { cart: [cake] });
  const items = loadCartDraft(SCOPE)?.cart ?? [];
  const work = buildCustomOrderFromItems({ items, hasShipping: false, paymentMethod: "Efectivo", now: daysAgo(0) });
  expect(work?.checklist).toMatchObject([{ text: "Torta: Hornear" }]);
});

test("a sale that is being changed survives, as far as it names itself", () => {
  const editingLayaway = { transactionKind: "sale" as const, id: "v1", orderNumber: "QV-1", items: [soap] };
  saveCartDraft(SCOPE, { cart: [soap], editingLayaway });
  expect(loadCartDraft(SCOPE)?.editingLayaway).toEqual({ transactionKind: "sale", id: "v1", orderNumber: "QV-1" });
});

test("work that is being changed is still paid in part after a reload, and after another", () => {
  const madeToOrderDownPayment = { enabled: true, amount: 20_000, payments: [{ amount: 10_000 }] };
  const work = { id: "o1", paymentMethod: "Efectivo", customOrder: { enabled: true }, madeToOrderDownPayment };
  let editingLayaway: EditedTransaction | null | undefined = { transactionKind: "order", ...work };
  for (const _reload of [1, 2]) {
    saveCartDraft(SCOPE, { cart: [soap], editingLayaway });
    editingLayaway = loadCartDraft(SCOPE)?.editingLayaway;
    const kept = toFields(editingLayaway);
    expect(isWorkWithOpenAdvance(kept)).toBe(true);
    expect(getCustomOrderPaidAmount(kept)).toBe(30_000);
  }
});

test("store credit that is being changed survives, as far as it names itself", () => {
  const editingLayaway = {
    transactionKind: "layaway" as const,
    layawayId: "m1x2y3z4-ab12cd-layaway",
    orderId: "o1",
    layawaySnapshot: { total: 90_000, paidAmount: "x" },
  };
  saveCartDraft(SCOPE, { editingLayaway });
  expect(loadCartDraft(SCOPE)?.editingLayaway).toMatchObject({
    persistedLayawayId: "layaway-m1x2y3z4-ab12cd-layaway",
    persistedOrderId: "o1",
    paymentMethod: "Fiado",
    layawaySnapshot: { total: 90_000, paidAmount: 0, installments: 1 },
  });
  saveCartDraft(SCOPE, { cart: [soap], editingLayaway: { ...editingLayaway, orderId: "" } });
  expect(loadCartDraft(SCOPE)?.editingLayaway).toBeNull();
});
