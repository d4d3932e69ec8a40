/*
 * Tests the record that an edited cash-on-delivery order is saved with. A shared order and draft
 * are varied per test, with a fixed time so that dates can be compared. The tests follow the
 * amounts, the fields a draft may replace or leave alone, and the carrier's share and quote of the
 * shipping.
 */
import { expect, test } from "vitest";
import type { SaleItem } from "../../../sales/records/saleItems";
import type { OrderRecord } from "../../../sales/records/saleRecords";
import { buildCashOnDeliveryOrderEdit, type CashOnDeliveryEditDraft } from "./cashOnDeliveryEdit";

const NOW = "2026-03-05T10:00:00.000Z";
const soap: SaleItem = { id: "soap", productId: "soap", name: "Jabón", price: 10_500, cost: 0, quantity: 2 };
const order = {
  storeId: "s1",
  orderNumber: "QV-7",
  status: "pending_delivery",
  createdAt: "2026-03-01",
  editCount: 1,
  customerSnapshot: { name: "Eva" },
  sellerId: "p1",
  sellerName: "Luis",
  cardSurchargeAmount: 700,
  note: "Rojo",
  shipping: { providerAmount: 12_000, quoteExpiresAt: "2026-03-09", city: "Cali" },
} as Partial<OrderRecord> as OrderRecord;
/**
 * The second line has quantity 0 and must vanish: the result is matched against a list of one
 * item, and toMatchObject compares array lengths. The draft names no carrier amount, so the
 * order's 12,000 stays.
 */
const draft: CashOnDeliveryEditDraft = {
  items: [soap, { ...soap, quantity: 0 }],
  discountPercent: "5",
  extraProfitAmount: 499.6,
  shippingAmount: "9000",
};
const edit = (change: Partial<CashOnDeliveryEditDraft> = {}) =>
  buildCashOnDeliveryOrderEdit({
    order,
    draft: { ...draft, ...change },
    selectedProfile: { id: "p2", name: "Ana" },
    now: NOW,
  });

test("a changed order has new lines and amounts, and stays the same order", () => {
  // The total is 21,000 - 1,050 + 500 + 9,000 + 700 = 30,150. The surcharge of 700 comes from the
  // order because the draft has none.
  expect(edit()).toMatchObject({
    orderNumber: "QV-7",
    status: "pending_delivery",
    paymentStatus: "pending_delivery",
    customerName: "Eva",
    sellerName: "Luis",
    createdAt: "2026-03-01",
    editedByProfileName: "Ana",
    editedAt: NOW,
    editCount: 2,
    subtotal: 21_000,
    discountAmount: 1_050,
    extraProfitAmount: 500,
    total: 30_150,
    // The carrier asks 3.000 more than the customer pays: the shop gives them off its goods.
    items: [{ quantity: 2, shippingProductDiscountAmount: 3_000 }],
    shipping: { amount: 9_000, providerAmount: 12_000, city: "Cali", quoteExpiresAt: "2026-03-09", enabled: true },
    orderNote: "Rojo",
    paymentMethod: "Contra entrega",
    cardSurchargeAmount: 700,
  });
});

test("what the draft says of payment, note and carrier replaces what the order had", () => {
  // An empty note and a null quote are values here and clear what was stored; only undefined keeps
  // it. With the carrier at 9,000, as much as the customer pays, no product discount is left. The
  // total grows by the 300 of extra surcharge to 30,450, and the part paid with 0 is dropped.
  const changed = edit({
    orderNote: "",
    shippingEnvios99: null,
    shippingProviderAmount: 9_000,
    cardSurchargeAmount: 1_000,
    paymentMethod: "Mixto",
    paymentBreakdown: [
      { method: "Efectivo", amount: 20_000 },
      { method: "Tarjeta", amount: 0 },
    ],
  });
  expect(changed).toMatchObject({
    note: "",
    orderNote: "",
    total: 30_450,
    cardSurchargeAmount: 1_000,
    shipping: { envios99: null, productDiscountAmount: 0 },
    paymentBreakdown: [{ method: "Efectivo", amount: 20_000 }],
  });
});

test("whoever brings an order that was to be fetched gets what its buyer pays for that", () => {
  // A carrier amount of 0 beside a customer amount above 0 means that nobody was to bring the
  // parcel. The 0 is then ignored and the typed 9,000 becomes the carrier's amount; kept, it would
  // leave the carrier with nothing.
  const fetched = { ...order, shipping: { ...order.shipping, amount: 0, providerAmount: 0 } };
  const draftOfForm = { ...draft, shippingProviderAmount: 0 };
  const changed = buildCashOnDeliveryOrderEdit({ order: fetched, draft: draftOfForm, selectedProfile: null, now: NOW });
  expect(changed.shipping).toMatchObject({ amount: 9_000, providerAmount: 9_000, extraProfitAmount: 0 });
});

test("the next change of an order begins with the price that its parcel has by now", () => {
  const [quoted, quotedAnew] = [{ quoteId: "q1" }, { quoteId: "q2" }];
  // This order has its quote in both fields. A later edit reads quoteSnapshot before envios99, so
  // replacing envios99 alone would bring back the price of q1.
  const sold = { ...order, shipping: { ...order.shipping, envios99: quoted, quoteSnapshot: quoted } };
  const changed = buildCashOnDeliveryOrderEdit({
    order: sold,
    draft: { ...draft, shippingEnvios99: quotedAnew },
    selectedProfile: null,
    now: NOW,
  });
  expect(changed.shipping).toMatchObject({ envios99: quotedAnew, quoteSnapshot: quotedAnew });
});
