/*
 * Tests how a stored order becomes the form for changing it, and how one line of that form
 * changes. Stored values may be text, negative or absent, and the form has to hold usable ones.
 * The campaign test passes the form on to the totals, since only there does its percentage show as
 * money.
 */
import { expect, test } from "vitest";
import type { SaleItem } from "../../sales/records/saleItems";
import { computeCashOnDeliveryEditTotals } from "./cashOnDeliveryEdit";
import { buildCashOnDeliveryEditForm, updateCashOnDeliveryEditLine } from "./cashOnDeliveryEditForm";

test("an order begins to be changed as it is, whoever wrote it", () => {
  const soap = { id: "soap", name: "Jabón", price: "10500", quantity: "2", isCounted: true };
  // Each odd value has its counterpart below: text prices become numbers, the line with quantity 0
  // goes, -5 and -300 become 0, and 150 percent stops at 100. The carrier's 12,000 comes from the
  // quote, as shipping has no providerAmount.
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
    extraProfitAmount: 0,
    shippingCity: "Cali",
    shippingAmount: "9000",
    shippingProviderAmount: 12_000,
  });
});

test("an order that says nothing begins empty", () => {
  expect(buildCashOnDeliveryEditForm({})).toEqual({
    items: [],
    discountPercent: "0",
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
  // The form's percentage comes from the amounts, 6,000 of 45,990 or about 13.05, not from the
  // stored 17. Typing 17 takes it off the whole subtotal: 7,818.
  const form = buildCashOnDeliveryEditForm(order);
  expect(computeCashOnDeliveryEditTotals(form)).toMatchObject({ discountAmount: 6_000, total: 39_990 });
  expect(computeCashOnDeliveryEditTotals({ ...form, discountPercent: "17" })).toMatchObject({ discountAmount: 7_818 });
  expect(buildCashOnDeliveryEditForm({ ...order, promotionCampaign: null }).discountPercent).toBe("17");
});

// A line without unitDiscountAmount gets no discount fields. With one, the original price is 9,000
// + 1,000 = 10,000, so a price of 8,000 shows 2,000 off, while 12,000 raises the original and
// leaves 0.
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
  const items = [{ id: "gift" }, line] as Partial<SaleItem>[] as SaleItem[];
  expect(updateCashOnDeliveryEditLine(items, 1, change)).toEqual([{ id: "gift" }, changed]);
});
