/*
 * Checks when a stored price still holds after the goods of a sale were edited. The quote is
 * always for two boxes and some cheese, and each case compares it with another list of items.
 */
import { expect, test } from "vitest";
import { describeGoods, isQuotedForOtherGoods } from "./quotedGoods";

const box = { productId: "box", variantId: "red", shippingPackageEnabled: true, shippingWeightKg: 1, quantity: 2 };
/**
 * 1.8 kg counts as 2 whole kilograms. That equals the 2 kg a buyer ordered, while 4 kg differs.
 */
const cheese = { id: "cheese", weightPricingEnabled: true, weightPricingUnit: "kg", weightQuantity: 1.8, quantity: 1 };

test.each([
  {
    what: "the same on two lines, at another price",
    items: [cheese, { ...box, quantity: 1 }, { ...box, quantity: 1, price: 5 }],
    isSame: true,
  },
  {
    what: "what a buyer ordered, before it was weighed",
    items: [box, { id: "cheese", orderedUnit: "kg", quantity: 2 }],
    isSame: true,
  },
  { what: "one more", items: [{ ...box, quantity: 3 }, cheese], isSame: false },
  { what: "another variant", items: [{ ...box, variantId: "blue" }, cheese], isSame: false },
  { what: "larger ones", items: [{ ...box, shippingWeightKg: 5 }, cheese], isSame: false },
  { what: "more of what is weighed", items: [box, { ...cheese, weightQuantity: 4 }], isSame: false },
  { what: "one thing less", items: [box], isSame: false },
])("a price for two boxes and some cheese holds for $what: $isSame", ({ items, isSame }) => {
  expect(isQuotedForOtherGoods({ quotedGoods: describeGoods([box, cheese]) }, items)).toBe(!isSame);
  // A quote without `quotedGoods` can't be compared, so it must hold for all these lists.
  expect(isQuotedForOtherGoods({ quoteId: "from an older version" }, items)).toBe(false);
});
