import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import type { TeamProfile } from "../../core/rules/profiles";
import { EUROS } from "../../core/rules/testing/currencies";
import { createTestShell } from "../testing/posShell";
import { createPosSaleStore, type PosSaleState } from "./posSaleState";
import { computePosTotals, getPosTotals } from "./posTotals";

const cashier: TeamProfile = { id: "ana", storeId: "s1", name: "Ana", role: "seller", permissions: [] };
const settings = {
  freeShippingEnabled: false,
  cardSurchargeEnabled: true,
  cardSurchargePercent: 5,
  cashierMaxDiscount: 10,
  sellerMode: false,
  selectedProfile: cashier,
};

const line = (price: number, quantity: number) => ({ id: `${price}`, name: "Producto", cost: 0, price, quantity });
const makeSale = (changes: Partial<PosSaleState> = {}) =>
  createPosSaleStore({ cart: [line(20_000, 4), line(6_666.6, 3)], ...changes }).getState();
const shipped = { hasShipping: true, shippingAmount: "12.000" };

test.each<{ name: string; sale: Partial<PosSaleState>; totals: object }>([
  { name: "a cash sale", sale: {}, totals: { cartSubtotal: 99_999.8, cartTotal: 99_999.8, cashDue: 99_999.8 } },
  { name: "fractions of the currency", sale: { cart: [line(0.1, 3)] }, totals: { cartSubtotal: 0.3, cashDue: 0.3 } },
  {
    name: "a discount is rounded to the peso",
    sale: { discountPercent: 7.5 },
    totals: { discountAmount: 7_500, cartTotal: 92_499.8 },
  },
  {
    name: "an extra amount, shipping and the card's surcharge on all of it",
    sale: { ...shipped, extraProfitAmount: 8_000.2, paymentMethod: "Tarjeta", cart: [line(100_000, 1)] },
    totals: { productsNet: 108_000, baseTotal: 120_000, cardSurchargeAmount: 6_000, cartTotal: 126_000, cashDue: 0 },
  },
  {
    name: "shipping that is switched off after a carrier's quote",
    sale: {
      ...shipped,
      hasShipping: false,
      cart: [line(5_000, 1)],
      shippingQuoteSnapshot: { shippingChargeAmount: 20_000 },
    },
    totals: { shippingTotal: 0, cartTotal: 5_000, shippingCharge: { productDiscountAmount: 0 } },
  },
  {
    name: "a payment that is split",
    sale: {
      cart: [line(100_000, 1)],
      paymentMethod: "Mixto",
      paymentBreakdown: [
        { method: "Efectivo", baseAmount: "60000" },
        { method: "Tarjeta", baseAmount: "40000" },
      ],
    },
    totals: { cartTotal: 102_000, cashDue: 60_000, cardSurchargePercent: 5 },
  },
  {
    name: "an order that is paid in part",
    sale: { cart: [line(100_000, 1)], downPaymentOrderDraft: "30.000" },
    totals: { downPayment: 30_000, balanceAfterDownPayment: 70_000, cashDue: 30_000 },
  },
  {
    name: "shipping that takes more off the products than they cost",
    sale: { ...shipped, cart: [line(5_000, 1)], shippingQuoteSnapshot: { shippingChargeAmount: 20_000 } },
    totals: {
      shippingCharge: { amount: 12_000, providerAmount: 20_000, extraProfitAmount: 0, productDiscountAmount: 8_000 },
      shippingError:
        "El subsidio logístico no puede superar el valor de los productos después de descuentos ($\u00a05.000).",
    },
  },
])("$name", ({ sale, totals }) => {
  expect(computePosTotals(makeSale(sale), settings)).toMatchObject(totals);
});

test.each<{ name: string; sale: Partial<PosSaleState>; totals: object }>([
  {
    name: "a discount, shipping and the card's surcharge",
    sale: { discountPercent: 10, hasShipping: true, shippingAmount: "4.5", paymentMethod: "Tarjeta" },
    totals: {
      cartSubtotal: 38.85,
      discountAmount: 3.89,
      shippingCharge: { amount: 4.5, providerAmount: 4.5, extraProfitAmount: 0, productDiscountAmount: 0 },
      baseTotal: 39.46,
      cardSurchargeAmount: 1.97,
      cartTotal: 41.43,
    },
  },
  {
    name: "an advance",
    sale: { downPaymentOrderDraft: "10.05", extraProfitAmount: 0.15 },
    totals: { cartTotal: 39, downPayment: 10.05, balanceAfterDownPayment: 28.95, cashDue: 10.05 },
  },
])("$name in cents", ({ sale, totals }) => {
  const cart = [line(12.95, 3)];
  expect(inCurrency(EUROS, () => computePosTotals(makeSale({ cart, ...sale }), settings))).toMatchObject(totals);
});

test.each([
  { sold: "at the counter", shipping: { enabled: false, providerAmount: 0 }, carrier: 12_000 },
  { sold: "to be brought for 9,000", shipping: { enabled: true, providerAmount: 9_000 }, carrier: 9_000 },
])("of 12,000 for bringing what was sold $sold, whoever brings it gets $carrier", ({ shipping, carrier }) => {
  const sale = createPosSaleStore({
    cart: [line(50_000, 1)],
    editingLayaway: { transactionKind: "sale", id: "v1", shipping },
    ...shipped,
  });
  const { shippingCharge } = getPosTotals(sale.getState(), createTestShell({ settings }));
  expect(shippingCharge).toMatchObject({ providerAmount: carrier, extraProfitAmount: 12_000 - carrier });
});

test("goods by the gram come to what can be paid", () => {
  const cart = [{ id: "tea", name: "Té", price: 0.0125, cost: 0, quantity: 333, orderedUnit: "g" }];
  const totals = inCurrency(EUROS, () => computePosTotals(makeSale({ cart }), settings));
  expect(totals).toMatchObject({ cartSubtotal: 4.16, cartTotal: 4.16 });
});

const master: TeamProfile = { ...cashier, role: "master", permissions: undefined };
test.each<{
  name: string;
  percent: number;
  changes?: Partial<PosSaleState>;
  profile?: TeamProfile;
  approved?: number;
  asks: boolean;
}>([
  { name: "within the cashier's limit", percent: 10, asks: false },
  { name: "above it", percent: 10.5, asks: true },
  { name: "of somebody who may approve it", percent: 50, profile: master, asks: false },
  { name: "that was approved", percent: 25, approved: 25, asks: false },
  { name: "above what was approved", percent: 30, approved: 25, asks: true },
  {
    name: "that gives the shipping back",
    percent: 12,
    changes: { ...shipped, cartFreeShippingEnabled: true },
    asks: false,
  },
  { name: "above the shipping", percent: 30, changes: { ...shipped, cartFreeShippingEnabled: true }, asks: true },
])("a discount $name: has to be asked for: $asks", ({ percent, changes, profile = cashier, approved, asks }) => {
  const sale = makeSale({ cart: [line(100_000, 1)], discountPercent: percent, ...changes });
  const totals = computePosTotals(sale, { ...settings, selectedProfile: profile }, { approvedDiscount: approved });
  expect(totals.discountNeedsApproval).toBe(asks);
});
