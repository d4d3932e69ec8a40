/*
 * Tests the form that an order's edit starts from, and the totals that follow when it is changed.
 * Stored values are cleaned on the way in. The discount needs the most care: it can be a plain
 * percentage, a campaign's amount or the price of the shipping, and each reacts differently when
 * goods or shipping change.
 */
import { expect, test } from "vitest";
import type { SaleItem } from "../../../sales/records/saleItems";
import { computeCashOnDeliveryEditTotals } from "./cashOnDeliveryEdit";
import { buildCashOnDeliveryEditForm, updateCashOnDeliveryEditLine } from "./cashOnDeliveryEditForm";

test("an order begins to be changed as it is, whoever wrote it", () => {
  const soap = { id: "soap", name: "Jabón", price: "10500", quantity: "2", isCounted: true };
  // There is no discountAmount here, so nothing suggests that the shipping was given back and
  // isShippingFree is false, even with a discount of 100 percent.
  const order = {
    items: [soap, { ...soap, quantity: 0 }, { id: "gift", price: -5, quantity: 1 }],
    discountPercent: 150,
    extraProfitAmount: -300,
    customerSnapshot: { city: "Cali" },
    shipping: { amount: 9_000, quoteSnapshot: { estimatedPrice: 12_000 } },
  };
  expect(buildCashOnDeliveryEditForm(order)).toEqual({
    items: [
      { ...soap, price: 10_500, quantity: 2 },
      { id: "gift", price: 0, quantity: 1 },
    ],
    discountPercent: "100",
    isShippingFree: false,
    extraProfitAmount: 0,
    shippingCity: "Cali",
    shippingAmount: "9000",
    shippingProviderAmount: 12_000,
  });
});

test("an order that says nothing begins empty", () => {
  // Discount and shipping are both 0 and thus equal, but a discount must be above 0 to count as
  // free shipping.
  expect(buildCashOnDeliveryEditForm({})).toEqual({
    items: [],
    discountPercent: "0",
    isShippingFree: false,
    extraProfitAmount: 0,
    shippingCity: "",
    shippingAmount: "0",
    shippingProviderAmount: 0,
  });
});

test("a campaign takes off what it did until somebody says otherwise", () => {
  const order = {
    items: [{ id: "soap", price: 45_990, quantity: 1 }],
    subtotal: 45_990,
    discountAmount: 6_000,
    discountPercent: 17,
    promotionCampaign: { id: "mothers-day" },
  };
  // The percentage is worked out as 6,000 / 45,990, about 13.05, and kept unrounded so that the
  // totals arrive at exactly 6,000 again. The stored 17 would take off 7,818 from the whole
  // subtotal.
  const form = buildCashOnDeliveryEditForm(order);
  expect(computeCashOnDeliveryEditTotals(form)).toMatchObject({ discountAmount: 6_000, total: 39_990 });
  expect(computeCashOnDeliveryEditTotals({ ...form, discountPercent: "17" })).toMatchObject({ discountAmount: 7_818 });
  expect(buildCashOnDeliveryEditForm({ ...order, promotionCampaign: null }).discountPercent).toBe("17");
});

test("free shipping stays free, and takes off no more, whatever else is in the parcel", () => {
  const shoe = { id: "shoe", price: 120_000, quantity: 1 };
  // This order has no freeShippingAdjustment, so free shipping is recognised by the amounts alone:
  // the discount equals the 16,000 of shipping.
  const order = {
    items: [shoe],
    subtotal: 120_000,
    discountAmount: 16_000,
    discountPercent: 13.33333333,
    shipping: { amount: 16_000 },
  };
  const form = buildCashOnDeliveryEditForm(order);
  // While shipping is free, the discount follows its price: two shoes give 240,000 - 16,000 +
  // 16,000. A fixed 13.33 percent would take off 32,000 instead. With 10 percent typed and the
  // flag off, it is 120,000 - 12,000 + 16,000 = 124,000.
  const sum = (change: object) => computeCashOnDeliveryEditTotals({ ...form, ...change }).total;
  expect(sum({})).toBe(120_000);
  expect(sum({ items: [{ ...shoe, quantity: 2 }] })).toBe(240_000);
  expect(sum({ shippingAmount: "20000" })).toBe(120_000);
  expect(sum({ discountPercent: "10", isShippingFree: false })).toBe(124_000);
});

test("a typed discount of as much as the shipping is for whatever else is in the parcel too", () => {
  const shoe = { id: "shoe", price: 100_000, quantity: 1 };
  // Discount and shipping are both 10,000, which would pass for free shipping. The source "none"
  // rules that out, so the 10 percent grows with the goods: 200,000 - 20,000 + 10,000 = 190,000.
  const typed = { subtotal: 100_000, discountAmount: 10_000, discountPercent: 10, shipping: { amount: 10_000 } };
  const form = buildCashOnDeliveryEditForm({ ...typed, items: [shoe], freeShippingAdjustment: { source: "none" } });
  const items = form.items.map((line) => ({ ...line, quantity: 2 }));
  expect(computeCashOnDeliveryEditTotals({ ...form, items })).toMatchObject({ discountAmount: 20_000, total: 190_000 });
});

// The discount is recomputed only when the price changes and the line already shows one. The
// original price is the higher of the earlier one, 10,000 here, and the new price, so the discount
// never falls below 0.
test.each([
  { line: { price: 9_000 }, change: { price: 8_000 }, changed: { price: 8_000 } },
  {
    line: { price: 9_000, unitDiscountAmount: 1_000 },
    change: { price: 8_000 },
    changed: { price: 8_000, originalUnitPrice: 10_000, unitDiscountAmount: 2_000 },
  },
  {
    line: { price: 9_000, unitDiscountAmount: 1_000 },
    change: { price: 12_000 },
    changed: { price: 12_000, originalUnitPrice: 12_000, unitDiscountAmount: 0 },
  },
  {
    line: { price: 9_000, unitDiscountAmount: 1_000 },
    change: { quantity: 3 },
    changed: { price: 9_000, unitDiscountAmount: 1_000, quantity: 3 },
  },
])("a line with $line and then $change has $changed", ({ line, change, changed }) => {
  // The changed line stands second, so the result also shows that its neighbour stays as it was.
  const items = [{ id: "gift" }, line] as Partial<SaleItem>[] as SaleItem[];
  expect(updateCashOnDeliveryEditLine(items, 1, change)).toEqual([{ id: "gift" }, changed]);
});
