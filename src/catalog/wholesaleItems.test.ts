/*
 * Checks wholesale prices in both pricing modes, their rounding by sale unit, and the smallest
 * purchase that can be paid online. The settings are normalized once and varied by spreading, so
 * the discount of 10 percent in the expected prices comes from the defaults.
 */
import { expect, test } from "vitest";
import { inCurrency } from "../core/rules/money";
import { EUROS } from "../core/rules/testing/currencies";
import type { InventoryProduct } from "../goods/model/productRecord";
import { normalizeCatalogWholesaleSettings } from "../goods/model/wholesaleSettings";
import { buildWholesaleCatalogItems, isWholesaleOnlinePaymentAllowed } from "./wholesaleItems";

const perProduct = normalizeCatalogWholesaleSettings({ catalogWholesaleEnabled: true });
const discounted = { ...perProduct, pricingMode: "global_discount" as const };
const product = (fields: Partial<InventoryProduct> & { weightUnit?: string }) => ({
  id: "1",
  name: "Camisa",
  wholesaleEnabled: true,
  ...fields,
});

test("with one discount for all, each variant is that much cheaper than in the shop", () => {
  const variants = [
    { name: "S", price: 0 },
    { name: "L", price: 9_999 },
  ];
  const [shirt, unpriced] = buildWholesaleCatalogItems(
    [product({ price: 15_000, variants }), product({ price: 0, variants }), product({ wholesaleEnabled: false })],
    discounted,
  );
  expect(shirt?.price).toBe(13_500);
  // S has no price and takes the product's: 15,000 less 10 percent is 13,500. L gives 8,999.1,
  // rounded to 8,999.
  expect(shirt?.variants?.map(({ price }) => price)).toEqual([13_500, 8_999]);
  // A product without a price takes that of its first priced variant, here L.
  expect(unpriced?.price).toBe(8_999);
});

test("with a price for each product, one without isn't sold, and variants cost alike", () => {
  const variants = [{ name: "L", price: 20_000 }];
  const items = buildWholesaleCatalogItems(
    [product({ price: 15_000 }), product({ price: 15_000, wholesalePrice: 9_000, variants })],
    perProduct,
  );
  // The variant's own 20,000 is ignored in this mode.
  expect(items).toMatchObject([{ price: 9_000, variants: [{ price: 9_000, hasOwnPrice: true }] }]);
});

test("a gram costs resellers parts of a cent, and a kilogram what can be paid", () => {
  const [gram, kilogram] = inCurrency(EUROS, () =>
    buildWholesaleCatalogItems(
      [product({ price: 0.0125, weightUnit: "g" }), product({ price: 14.95, weightUnit: "kg" })],
      discounted,
    ),
  );
  // 0.0125 becomes 0.01125 and is rounded to four decimals, while 14.95 becomes 13.455 and is
  // rounded to cents.
  expect([gram?.price, kilogram?.price]).toEqual([0.0113, 13.46]);
});

test("small purchases aren't paid online", () => {
  const settings = { ...perProduct, minimumQuantity: 4 };
  // These count as 2 + 1 + 1 = 4 units, exactly the minimum. Without the first line, 2 remain.
  const lines = [{ quantity: 2.7 }, { quantity: 0 }, {}];
  expect(isWholesaleOnlinePaymentAllowed(lines, settings)).toBe(true);
  expect(isWholesaleOnlinePaymentAllowed(lines.slice(1), settings)).toBe(false);
});
