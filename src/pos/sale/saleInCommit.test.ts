import { expect, test } from "vitest";
import { createTestShell } from "../testing/posShell";
import { createPosSaleStore } from "./posSaleState";
import { readSaleInCommit } from "./saleInCommit";

test("what the shop pays of the shipping is recorded on the products", () => {
  const soap = { id: "soap", name: "Jabón", price: 30_000, cost: 0, quantity: 1 };
  const sale = createPosSaleStore({
    cart: [soap, { ...soap, id: "salt", name: "Sal", price: 10_000 }],
    hasShipping: true,
    shippingAmount: "10000",
    shippingQuoteSnapshot: { estimatedPrice: 12_500 },
  });
  expect(readSaleInCommit(sale.getState(), createTestShell()).items).toMatchObject([
    { name: "Jabón", shippingProductDiscountAmount: 1_875 },
    { name: "Sal", shippingProductDiscountAmount: 625 },
  ]);
});
