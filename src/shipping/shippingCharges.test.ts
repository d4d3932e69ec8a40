/*
 * Checks how the gap between the buyer's payment and the carrier's price is split into the store's
 * profit or a discount on its products.
 */
import { expect, test } from "vitest";
import type { Fields } from "../core/rules/cloudValues";
import { getOrderShippingCharges } from "./shippingCharges";

const quoteSnapshot = { provider: "99envios", shippingChargeAmount: 12_000 };

// In the third row, the 9 proves that an amount of 0 counts as given and the older field isn't
// read. In the last, the payment itself becomes the carrier's price.
test.each<{ what: string; order: Fields; provider: number; extra: number; absorbed: number }>([
  { what: "less than the quote", order: { shipping: { amount: 10_000, quoteSnapshot } }, ...split(12_000, 0, 2_000) },
  { what: "more than the quote", order: { shipping: { amount: 15_000, quoteSnapshot } }, ...split(12_000, 3_000, 0) },
  {
    what: "nothing",
    order: { shipping: { amount: 0, quoteSnapshot }, shippingAmount: 9 },
    ...split(12_000, 0, 12_000),
  },
  { what: "a price that nobody quoted", order: { shippingAmount: 8_000 }, ...split(8_000, 0, 0) },
])("a buyer pays $what for the shipping", ({ order, provider, extra, absorbed }) => {
  expect(getOrderShippingCharges(order)).toMatchObject({
    providerAmount: provider,
    extraProfitAmount: extra,
    productDiscountAmount: absorbed,
  });
});

/**
 * A function declaration is hoisted, so the table above can already call it.
 */
function split(provider: number, extra: number, absorbed: number) {
  return { provider, extra, absorbed };
}
