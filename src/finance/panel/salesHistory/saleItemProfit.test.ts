/*
 * Checks how much of a sale's discount and shipping one line bears, and what profit that leaves.
 */
import { expect, test } from "vitest";
import { computeSaleItemProfit } from "./saleItemProfit";

const others = { price: 35, quantity: 2 };

test.each([
  { what: "bears its share of the discount", item: {}, afterDiscount: 27, realProfit: 7 },
  {
    what: "pays no more of the shipping than it is worth",
    item: { shippingProductDiscountAmount: 50 },
    afterDiscount: 0,
    realProfit: -20,
    fromShipping: 27,
  },
  { what: "without a discount earns its whole price", item: {}, discount: 0, afterDiscount: 30, realProfit: 10 },
])("a line $what", ({ item, discount = 10, afterDiscount, realProfit, fromShipping = 0 }) => {
  // With a shipping part of 50, only the 27 left after the discount can be taken; the line drops
  // to 0, and its cost of 20 makes the profit -20.
  const line = { price: 30, quantity: 1, cost: 20, ...item };
  expect(computeSaleItemProfit({ items: [line, others], discountAmount: discount }, line)).toEqual({
    hasDiscount: discount > 0,
    afterDiscount,
    realProfit,
    shippingProductDiscount: fromShipping,
  });
});

// Without items the subtotal is 0, so no share is computed and nothing is divided by zero.
test("a line of a sale without any bears nothing", () => {
  expect(computeSaleItemProfit({ discountAmount: 10 }, { price: 30, quantity: 1 }).afterDiscount).toBe(30);
});
