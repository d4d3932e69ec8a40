import { expect, test } from "vitest";
import {
  canSellWithoutStock,
  countProductStock,
  findProductBarcodeEntry,
  findVariantBarcodeEntry,
  findVariantByCode,
  getProductBarcodeEntries,
  productMatchesCode,
} from "./productCodes";

const small = { name: "S", barcode: "S-1", internalQrCode: "QR-S", barcodes: [{ code: "S-2", quantity: 2 }] };
const large = { name: "L", stock: 4, internalQrCode: "QR-L", internalQrEnabled: false };
const shirt = {
  barcode: " 7701 ",
  internalQrCode: "QR-1",
  barcodes: [
    { barcode: " 7702 ", stock: "3" },
    { code: "7703", quantity: 5, active: false },
    { code: "", quantity: 9 },
    { code: "7704", quantity: -1 },
  ],
  variants: [small, large],
};

test.each([
  { code: "7701", of: "the product" },
  { code: " QR-1 ", of: "the product's internal QR" },
  { code: "7702", of: "one of the product's several codes" },
  { code: "S-1", of: "a variant" },
  { code: "QR-S", of: "a variant's internal QR" },
  { code: "S-2", of: "one of a variant's several codes" },
])("a product is found by the code of $of", ({ code }) => {
  expect(productMatchesCode(shirt, code)).toBe(true);
});

test.each([
  { code: "7703", why: "hidden" },
  { code: "QR-L", why: "switched off" },
  { code: "qr-1", why: "written in other letters" },
  { code: " ", why: "blank" },
])("a code that is $why finds nothing", ({ code }) => {
  expect(productMatchesCode({ ...shirt, variants: [large, { barcode: "" }, small] }, code)).toBe(false);
});

test("an internal code that was typed by hand is found by what is printed of it", () => {
  expect(productMatchesCode({ internalQrCode: " qvqr-Café 01" }, "QVQR-CAF01")).toBe(true);
});

test("a code leads to its variant, or to its own units", () => {
  expect(findVariantByCode(shirt, "QR-S")).toBe(small);
  expect(findVariantBarcodeEntry(shirt, "S-2")).toMatchObject({ variant: small, entry: { quantity: 2 } });
  expect(findVariantBarcodeEntry(shirt, "7702")).toBeUndefined();
  expect(findProductBarcodeEntry(shirt, "7702")?.quantity).toBe(3);
  expect(getProductBarcodeEntries(shirt).map(({ code, quantity }) => [code, quantity])).toEqual([
    ["7702", 3],
    ["7704", 0],
  ]);
});

const codedVariant = {
  barcodes: [
    { code: "A", quantity: 2 },
    { code: "B", quantity: 3 },
    { code: "C", quantity: 9, active: false },
  ],
};
test.each([
  { product: { stock: 7 }, count: 7, how: "its stock" },
  { product: { stock: 100, ...codedVariant }, count: 5, how: "its coded units, which replace its stock" },
  { product: { stock: 100, variants: [codedVariant, { stock: 4 }] }, count: 9, how: "that of its variants" },
  { product: { stock: 7, restaurantSoldOut: true }, count: 0, how: "nothing once it is sold out" },
])("what is left of a product is $how", ({ product, count }) => {
  expect(countProductStock(product)).toBe(count);
});

test.each([
  { product: { madeToOrder: true }, canSell: true },
  { product: { madeToOrder: true, allowSaleWithoutStock: false }, canSell: false },
  { product: { madeToOrder: true, restaurantSoldOut: true }, canSell: false },
  { product: { allowSaleWithoutStock: true }, canSell: false },
])("$product can be sold without stock: $canSell", ({ product, canSell }) => {
  expect(canSellWithoutStock(product)).toBe(canSell);
});
