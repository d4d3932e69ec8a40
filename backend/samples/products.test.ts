import { expect, test } from "vitest";
import { shopGoods } from "./catalog";
import { createSampleProducts } from "./products";
import { menuGoods } from "./restaurant/menu";

const stamp = { storeId: "la-esquina", createdAt: "2026-01-05T12:00:00.000Z" };
// An account has both stores, so no two of their products may have the same id.
const products = [shopGoods, menuGoods].flatMap((goods) => createSampleProducts(goods, stamp));

test("every code can be scanned, and leads to one product", () => {
  const codes = products.flatMap(({ barcode = "", barcodes = [], variants = [] }) => [
    ...new Set([barcode, ...barcodes.map(({ code }) => code), ...variants.map((variant) => variant.barcode ?? "")]),
  ]);
  const scanned = codes.filter(Boolean);
  expect(scanned.filter((code) => !isEan13(code))).toEqual([]);
  expect(new Set(scanned).size).toBe(scanned.length);
});

function isEan13(code: string): boolean {
  const sum = [...code].reduce((total, digit, index) => total + Number(digit) * (index % 2 ? 3 : 1), 0);
  return /^\d{13}$/.test(code) && sum % 10 === 0;
}

test("every product is named once, and sold for more than it cost", () => {
  expect(new Set(products.map(({ id }) => id)).size).toBe(products.length);
  const sold = products.filter(({ componentGroup }) => !componentGroup);
  expect(sold.filter(({ price = 0, cost = 0 }) => price <= cost)).toEqual([]);
});
