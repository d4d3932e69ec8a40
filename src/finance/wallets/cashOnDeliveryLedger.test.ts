/*
 * Checks the ledger of the money that carriers hold for the store. The first test compares its
 * balance with and without the deduction of prepaid guides, case by case; the second looks at the
 * movements themselves. The records below are shared, and cases change them through copies.
 */
import { expect, test } from "vitest";
import { buildCashOnDeliveryWalletLedger, summarizeCashOnDeliveryWallets } from "./cashOnDeliveryLedger";

const delivered = { id: "p1", total: 80_000, paymentMethod: "Contra entrega", deliveredAt: "2026-03-07T10:00:00Z" };
/**
 * With AplicaContrapago false the carrier collects nothing for this guide, so its price is a debit
 * of its own.
 */
const guide = { provider: "99envios", guideNumber: "123", AplicaContrapago: false, createdAt: "2026-03-09" };
const prepaid = {
  id: "p2",
  total: 50_000,
  paymentMethod: "Efectivo",
  shipping: { enabled: true, provider: "99envios", providerAmount: 9_500, envios99: guide },
};
/**
 * The same guide where the carrier does collect. Its price then comes off that order's credit, in
 * both variants.
 */
const collected = { ...guide, AplicaContrapago: true };
/**
 * The carrier's price is the providerAmount of 24,000, not the amount of 25,000: 80,000 - 24,000
 * leaves 56,000.
 */
const sent = { enabled: true, provider: "99envios", amount: 25_000, providerAmount: 24_000, envios99: collected };
/**
 * Leaves 10,000 of 80,000 to collect. That is 14,000 less than the carrier's price, so the other
 * order's 80,000 shrink to 66,000.
 */
const paidBefore = { enabled: true, amount: 70_000 };
const movement = { id: "f1", financeScope: "cash_on_delivery_wallet", amount: 30_000, date: "2026-03-08" };
/**
 * The key must be exactly the sourceKey that the ledger builds for the credit of order p1.
 */
const exclusion = {
  id: "f2",
  financeScope: "cash_on_delivery_wallet",
  movementType: "source_exclusion",
  excludedSourceKey: "order:p1:cash-on-delivery-credit",
};

// `kept` is the balance when prepaid guides are deducted, `whole` the one when they aren't. They
// differ only where a guide doesn't collect: 80,000 - 9,500 is 70,500 against 80,000.
test.each([
  { what: "a delivered order is owed", orders: [delivered], finances: [], kept: 80_000, whole: 80_000 },
  {
    what: "an advance isn't with the carrier",
    orders: [{ ...delivered, madeToOrderDownPayment: { enabled: true, amount: 30_000 } }],
    finances: [],
    kept: 50_000,
    whole: 50_000,
  },
  {
    what: "its carrier keeps its own price back, whatever it does with other guides",
    orders: [{ ...delivered, shipping: sent }],
    finances: [],
    kept: 56_000,
    whole: 56_000,
  },
  {
    what: "where the rest is less than the carrier's price, others pay for it",
    orders: [delivered, { ...delivered, id: "p3", madeToOrderDownPayment: paidBefore, shipping: sent }],
    finances: [],
    kept: 66_000,
    whole: 66_000,
  },
  {
    what: "a rest that nobody was asked to collect is still the buyer's, and the carrier takes its price from others",
    orders: [
      delivered,
      {
        ...delivered,
        id: "p3",
        customOrder: { enabled: true },
        madeToOrderDownPayment: { enabled: true, amount: 30_000, remainingAmount: 50_000 },
        shipping: { ...sent, envios99: guide },
      },
    ],
    finances: [],
    kept: 56_000,
    whole: 80_000,
  },
  { what: "one on its way isn't", orders: [{ ...delivered, deliveredAt: "" }], finances: [], kept: 0, whole: 0 },
  {
    what: "what a restaurant brings is paid into its guests' account",
    orders: [{ ...delivered, restaurantAccountId: "a1" }],
    finances: [],
    kept: 0,
    whole: 0,
  },
  { what: "a cancelled one isn't", orders: [{ ...delivered, status: "canceled" }], finances: [], kept: 0, whole: 0 },
  {
    what: "one that came back after its carrier had collected it still is",
    orders: [{ ...delivered, deliveredAt: "", status: "canceled", collectedByCarrier: true, shipping: sent }],
    finances: [],
    kept: 56_000,
    whole: 56_000,
  },
  { what: "a prepaid guide is kept back", orders: [delivered, prepaid], finances: [], kept: 70_500, whole: 80_000 },
  { what: "what was paid out goes", orders: [delivered], finances: [movement], kept: 50_000, whole: 50_000 },
  {
    what: "what was left out goes",
    orders: [delivered],
    finances: [movement, exclusion],
    kept: -30_000,
    whole: -30_000,
  },
])("$what", ({ orders, finances, kept, whole }) => {
  const { with99EnviosDiscount, without99EnviosDiscount } = summarizeCashOnDeliveryWallets(orders, finances);
  expect([with99EnviosDiscount.balance, without99EnviosDiscount.balance]).toEqual([kept, whole]);
});

// The newest movement comes first: the guide of 9 March, the payment of 8 March, the delivery of 7
// March.
test("each movement says what it comes from, and one that is left out can come back", () => {
  const customer = { customerSnapshot: { name: "Rosa" }, orderNumber: "Q-1" };
  const records = { orders: [{ ...delivered, ...customer }, prepaid], finances: [movement] };
  const movements = buildCashOnDeliveryWalletLedger(records).movements();
  expect(movements.map(({ title, detail, sourceOrderId }) => [title, detail, sourceOrderId])).toEqual([
    ["Envío descontado por 99Envios", "p2", "p2"],
    ["Retiro", "Sin nota", undefined],
    ["Pedido contra entrega", "Rosa", "p1"],
  ]);
  const left = buildCashOnDeliveryWalletLedger({ ...records, finances: [movement, exclusion] });
  // The exclusion removes the order's credit and doesn't appear as a movement itself.
  expect(left.movements()).toEqual(movements.slice(0, 2));
});
