/*
 * Checks that the parts of a discount follow the prices, never exceed them and add up without a
 * rounding loss.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../core/rules/money";
import { EUROS } from "../core/rules/testing/currencies";
import { distributeShippingProductDiscount } from "./productDiscount";

// For 1,001, the first line gets 750.75 rounded down to 750, and the last line with a price takes
// the remaining 251.
test.each([
  { prices: [30_000, 10_000], amount: 2_500, shares: [1_875, 625] },
  { prices: [30_000, 10_000], amount: 1_001, shares: [750, 251] },
  { prices: [30_000, 10_000], amount: 50_000, shares: [30_000, 10_000] },
  { prices: [6_000, 17_500], amount: 23_500, shares: [6_000, 17_500] },
  { prices: [0, 10_000, 0], amount: 500, shares: [undefined, 500, undefined] },
  { prices: [10_000], amount: 0, shares: [undefined] },
  { prices: [0], amount: 500, shares: [undefined] },
])("$amount over lines of $prices", ({ prices, amount, shares }) => {
  // The 9 stands for an earlier discount, which must disappear even from lines that get no share.
  const lines = prices.map((price) => ({ price, quantity: 1, shippingProductDiscountAmount: 9 }));
  const spread = distributeShippingProductDiscount(lines, amount);
  expect(spread.map((line) => line.shippingProductDiscountAmount)).toEqual(shares);
});

test("cents are spread to the last one", () => {
  const lines = [12.1, 12.1, 12.1].map((price) => ({ price, quantity: 1 }));
  // Of 100 cents, each line would get 33.3, so the last takes 34.
  const spread = inCurrency(EUROS, () => distributeShippingProductDiscount(lines, 1));
  expect(spread.map((line) => line.shippingProductDiscountAmount)).toEqual([0.33, 0.33, 0.34]);
});
