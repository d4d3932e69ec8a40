/*
 * Checks what copySoldFields hands from an order to its sale, where a shipping amount alone must
 * be enough to keep the carrier's money out of the profit.
 */
import { expect, test } from "vitest";
import { getSaleNetProfit } from "../../core/rules/saleFinance";
import { copySoldFields } from "./deliverySale";

test("a shipping that was priced after its order was saved is the carrier's, and no profit of the sale", () => {
  const order = { total: 110_000, items: [{ price: 85_000, cost: 70_000, quantity: 1 }] };
  // Nothing says enabled here; 25,000 > 0 sets it in the copy, so 110,000 - 70,000 - 25,000 leaves
  // 15,000.
  const shipping = { amount: 25_000, providerAmount: 25_000 };
  expect(getSaleNetProfit(copySoldFields({ ...order, shipping }))).toBe(15_000);
});

test("a sale knows from its order who pays for the shipping", () => {
  const freeShippingAdjustment = { source: "none" };
  expect(copySoldFields({ freeShippingAdjustment })).toMatchObject({ freeShippingAdjustment });
});
