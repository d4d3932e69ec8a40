/*
 * Checks that the shares of a discount are whole units of the currency and add up to it, wherever
 * the lines can bear it.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../../core/rules/money";
import { EUROS } from "../../core/rules/testing/currencies";
import type { CartLine } from "../../sales/records/cartLine";
import { prorateCartDiscount } from "./discountShares";

const toLine = (price: number, index: number): CartLine => ({
  id: `product-${index}`,
  name: "Producto",
  price,
  cost: 0,
  quantity: 1,
});

// In the first case each line gets 33 and the one left over goes to the earliest, since equal
// remainders keep their order. In the second, 1,500.4 is rounded to 1,500 before it is shared.
test.each([
  { prices: [100, 100, 100], amount: 100, shares: [34, 33, 33] },
  { prices: [10_000, 0, 5_001], amount: 1_500.4, shares: [1_000, 0, 500] },
  { prices: [10_001, 20_002, 1], amount: 30_004, shares: [10_001, 20_002, 1] },
  { prices: [0, 0], amount: 500, shares: [0, 0] },
  { prices: [10_000], amount: 0, shares: [0] },
])("a discount of $amount on $prices is shared as $shares", ({ prices, amount, shares }) => {
  expect(prorateCartDiscount(prices.map(toLine), amount)).toEqual(shares);
});

test("cents are shared to the last one", () => {
  const lines = [12.1, 12.1, 12.1].map(toLine);
  expect(inCurrency(EUROS, () => prorateCartDiscount(lines, 0.5))).toEqual([0.17, 0.17, 0.16]);
});
