/*
 * Checks which prices a cart line may be given, what the line remembers after an edit, and how its
 * discount is worded. Validation and editing are separate calls: applyCartPriceEdit refuses
 * nothing itself, so the rules on cost and limit are tested through validateCartPriceEdit alone.
 */
import { expect, test } from "vitest";
import {
  applyCartPriceEdit,
  getCartItemDiscountLabel,
  getCartItemOriginalPrice,
  validateCartPriceEdit,
} from "./cartLinePrice";

const line = { price: 10_000, cost: 6_000 };

// With 10 % off the cart, 7000 of 10000 leaves 63 % to pay, a discount of 37 %: a limit of 37
// allows it and 35 doesn't. Where the cost exceeds the price, the floor is the original price.
test.each([
  { price: "", refusal: "precio válido" },
  { price: " ", refusal: "precio válido" },
  { price: -1, refusal: "precio válido" },
  { price: "barato", refusal: "precio válido" },
  { price: 5_999, refusal: "capital" },
  { price: 6_000, limit: 40, refusal: "" },
  { price: 6_000, limit: 39, refusal: "límite" },
  { price: 7_000, limit: 37, cartDiscount: 10, refusal: "" },
  { price: 7_000, limit: 35, cartDiscount: 10, refusal: "límite" },
  { line: { price: 10_000, cost: 12_000 }, price: 9_999, refusal: "capital" },
  { line: { price: 10_000, cost: 12_000 }, price: 10_000, refusal: "" },
  { line: { price: 500 }, price: 0, refusal: "" },
])("«$price» with $limit % allowed and $cartDiscount % off the cart: «$refusal»", (wish) => {
  const message = validateCartPriceEdit(wish.line ?? line, wish.price, wish.limit, wish.cartDiscount);
  expect(message).toContain(wish.refusal);
  // Any text contains an empty one, so only this line proves that an allowed price gives no
  // message.
  expect(message === "").toBe(wish.refusal === "");
});

test("a line remembers its price from before all its discounts", () => {
  // The second edit still counts from 10000, so the discount is 2000 and not 1000.
  const cheaper = applyCartPriceEdit(applyCartPriceEdit(line, 9_000), "8000");
  expect(cheaper).toEqual({ price: 8_000, cost: 6_000, originalUnitPrice: 10_000, unitDiscountAmount: 2_000 });
  expect(getCartItemDiscountLabel(cheaper)).toBe("Descuento del producto: -$\u00a02.000 por unidad");
  expect(applyCartPriceEdit(cheaper, 11_000).unitDiscountAmount).toBe(0);
  expect(getCartItemOriginalPrice({ price: 8_000, unitDiscountAmount: 2_000 })).toBe(10_000);
  expect(getCartItemDiscountLabel(line)).toBe("");
});

test("what is weighed is cheaper by as much in all, and not by the kilogram", () => {
  const agreed = { price: 351_750, unitDiscountAmount: 48_240 };
  const label = "Descuento del producto: -$\u00a048.240";
  expect(getCartItemDiscountLabel({ ...agreed, weightPricingEnabled: true })).toBe(label);
  expect(getCartItemDiscountLabel({ ...agreed, weightUnitDetail: "$ 19.900 por kg" }), "on the receipt").toBe(label);
});
