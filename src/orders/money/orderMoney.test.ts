/*
 * Pins the rules of orderMoney with plain order objects, without mocks or shared state that
 * changes. The tables start from a common order and override a field or two, so each row shows
 * what that field does to the result. Fees, profit, advances, discount texts and marketplace
 * figures are covered in turn.
 */
import { describe, expect, test } from "vitest";
import type { Fields } from "../../core/rules/cloudValues";
import {
  formatDiscountPercent,
  getCatalogPaymentFeeLabel,
  getCatalogPaymentGross,
  getCatalogPaymentNet,
  getMarketplaceAccounting,
  getOrderDownPayment,
  getOrderProfit,
  getOrderReceivedTotal,
} from "./orderMoney";

describe("what a payment provider leaves of 100,000", () => {
  const paid = { provider: "MercadoPago", grossAmount: 100_000, feeAmount: 3_500 };
  // A stated net goes before the subtraction 100,000 - 3,500, but -1 isn't accepted as an amount
  // and falls back to it. A fee of "free" counts as zero, and without a gross amount the order's
  // total of 120,000 stands in.
  test.each<{ what: string; catalogPayment: Fields; net: number; total: number }>([
    { what: "less its fee", catalogPayment: paid, net: 96_500, total: 96_500 },
    { what: "as it states", catalogPayment: { ...paid, netAmount: 95_000 }, net: 95_000, total: 95_000 },
    { what: "whatever it misstates", catalogPayment: { ...paid, netAmount: -1 }, net: 96_500, total: 96_500 },
    { what: "all, for no fee", catalogPayment: { feeAmount: "free" }, net: 120_000, total: 120_000 },
  ])("$what", ({ catalogPayment, net, total }) => {
    // The total differs from the gross amount, so 96,500 can only come from the catalog payment.
    const order = { total: 120_000, catalogPayment };
    expect(getCatalogPaymentNet(order)).toBe(net);
    expect(getOrderReceivedTotal(order)).toBe(total);
  });

  test("is named after who keeps the rest", () => {
    // The total of 1 is ignored, because a gross amount goes before it.
    expect(getCatalogPaymentGross({ catalogPayment: paid, total: 1 })).toBe(100_000);
    expect(getCatalogPaymentFeeLabel({ catalogPayment: paid })).toBe("Comisión Mercado Pago");
    expect(getCatalogPaymentFeeLabel({})).toBe("Comisión de pasarela");
  });
});

describe("profit", () => {
  // Before shipping and provider fees this leaves 100,000 - 5,000 - 60,000 = 35,000, from which
  // the rows below can be followed.
  const sold = { total: 100_000, cardSurchargeAmount: 5_000, items: [{ cost: 60_000, quantity: 1 }] };
  const shipping = { enabled: true, amount: 10_000, providerAmount: 10_000 };
  const envios99 = { provider: "99envios", guideNumber: "77", realGuideCreated: true };
  // Shipping takes 10,000 of the 35,000, and a fee of 3,000 leaves 32,000, or 22,000 with both.
  // Goods for 120,000 turn 85,000 into -35,000, since the floor of zero applies before their cost
  // is taken off. The marketplace row starts from the 70,000 paid out and subtracts only the
  // goods, not the card surcharge.
  test.each<{ what: string; order: Fields; profit: number }>([
    { what: "after carrier, card and goods", order: { ...sold, shipping }, profit: 25_000 },
    { what: "that is a loss", order: { ...sold, shipping, items: [{ cost: 120_000, quantity: 1 }] }, profit: -35_000 },
    {
      what: "after the payment provider",
      order: { ...sold, catalogPayment: { provider: "wompi", feeAmount: 3_000 } },
      profit: 32_000,
    },
    {
      what: "after a real guide and the payment provider",
      order: { ...sold, shipping: { ...shipping, envios99 }, catalogPayment: { provider: "wompi", feeAmount: 3_000 } },
      profit: 22_000,
    },
    {
      what: "of what a marketplace pays out",
      order: { ...sold, marketplace: { provider: "mercadolibre", sellerNetProceeds: 70_000 } },
      profit: 10_000,
    },
  ])("$what", ({ order, profit }) => {
    expect(getOrderProfit(order)).toBe(profit);
  });
});

test("an advance is shown with what was paid since, and what is left to pay", () => {
  // The first advance and the later payment add up to 80,000. No remaining amount is given here,
  // so the pending 20,000.4 is used and rounded.
  const madeToOrderDownPayment = { enabled: true, amount: 30_000, payments: [{ amount: 50_000 }] };
  expect(getOrderDownPayment({ madeToOrderDownPayment, pendingAccountingAmount: 20_000.4 })).toEqual({
    amount: 80_000,
    remainingAmount: 20_000,
  });
  // A bare downPayment isn't enough: the advance has to be enabled in its own record.
  expect(getOrderDownPayment({ downPayment: 30_000 })).toBeNull();
});

// Only a final ".00" is cut, so 12.5 keeps both decimals. The leading space belongs to the text,
// which lets callers append it to a word directly, and no discount adds nothing.
test.each([
  [10, " 10%"],
  [12.5, " 12.50%"],
  [33.333, " 33.33%"],
  [0, ""],
])("a discount of %d reads «%s»", (discountPercent, text) => {
  expect(formatDiscountPercent({ discountPercent })).toBe(text);
});

test("a marketplace's figures are estimates until its payment confirms them", () => {
  const marketplace = { provider: "mercadolibre", sellerNetProceeds: 70_000 };
  // Only this exact source marks the figures as confirmed; a net amount alone, as in the first
  // check, doesn't.
  const netReceivableSource = "payment-net-received";
  expect(getMarketplaceAccounting({ marketplace })).toMatchObject({ isConfirmed: false, sellerNetProceeds: 70_000 });
  expect(getMarketplaceAccounting({ marketplace: { ...marketplace, netReceivableSource } })?.isConfirmed).toBe(true);
  expect(getMarketplaceAccounting({ total: 5 })).toBeNull();
});
