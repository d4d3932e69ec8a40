import { expect, test } from "vitest";
import { buildCashOnDeliveryEditForm } from "./cashOnDeliveryEditForm";

test("an order begins to be changed as it is, whoever wrote it", () => {
  const soap = { id: "soap", name: "Jabón", price: "10500", quantity: "2", isCounted: true };
  const order = {
    items: [soap, { ...soap, quantity: 0 }, { id: "gift", price: -5, quantity: 1 }],
    ...{ discountPercent: 150, extraProfitAmount: -300, customerSnapshot: { city: "Cali" } },
    shipping: { amount: 9_000, quoteSnapshot: { estimatedPrice: 12_000 } },
  };
  expect(buildCashOnDeliveryEditForm(order)).toEqual({
    items: [
      { ...soap, price: 10_500, quantity: 2 },
      { id: "gift", price: 0, quantity: 1 },
    ],
    ...{ discountPercent: "100", extraProfitAmount: 0, shippingCity: "Cali" },
    ...{ shippingAmount: "9000", shippingProviderAmount: 12_000 },
  });
});

test("an order that says nothing begins empty", () => {
  expect(buildCashOnDeliveryEditForm({})).toEqual({
    ...{ items: [], discountPercent: "0", extraProfitAmount: 0, shippingCity: "" },
    ...{ shippingAmount: "0", shippingProviderAmount: 0 },
  });
});
