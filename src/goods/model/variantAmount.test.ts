import { expect, test } from "vitest";
import { getVariantAmount } from "./variantAmount";

test.each([
  { variant: undefined, price: 6_500 },
  { variant: { name: "Uva", price: 7_000 }, price: 7_000 },
  { variant: { name: "Uva", price: "" as const }, price: 6_500 },
  // As older versions stored it: sold for nothing, if its own amount counted.
  { variant: { name: "Uva", hasDifferentCost: false, price: 0 }, price: 6_500 },
  { variant: { name: "Uva", price: 0 }, price: 6_500 },
  { variant: { name: "Uva", hasDifferentCost: true, price: "" as const }, price: 6_500 },
  // Somebody gives it away.
  { variant: { name: "Uva", hasDifferentCost: true, price: 0 }, price: 0 },
])("$variant sells for $price", ({ variant, price }) => {
  expect(getVariantAmount("price", { price: 6_500 }, variant)).toBe(price);
});
