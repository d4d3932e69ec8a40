/*
 * Checks the inventory list's three readings of products: the search, the units sold per product,
 * and the code label. The search and label cases share one shirt whose internal QR code is
 * switched off. The sales cases pass lists of sales to one counter that carries its count from
 * call to call, so there the order of calls matters.
 */
import { expect, test } from "vitest";
import { countSoldUnits, getProductCodeLabel, searchInventoryItems } from "./inventoryList";
import type { InventoryProduct } from "./productRecord";

const shirt: InventoryProduct = {
  id: "p1",
  name: "Camisa",
  subcategoryName: "Manga larga",
  attributes: [{ id: "tela", name: "Tela", value: "Algodón" }],
  barcodes: [{ code: "7701", quantity: 1 }],
  internalQrCode: "QR-1",
  internalQrEnabled: false,
  variants: [{ name: "Sin variable", sku: "VAR-9" }],
};
const products = [shirt, { id: "p2", name: "Pantalón", internalQrCode: "QR-2" }];

// The shirt's QR-1 finds nothing because it is switched off, while p2 has no such switch and is
// found by its code. "camisa sin variable" mixes the product's name with its variant's, which
// works because a product's own texts include the names of its variants.
test.each([
  { query: "tela algodon", found: ["p1"] },
  { query: "manga", found: ["p1"] },
  { query: "7701", found: ["p1"] },
  { query: "var9", found: ["p1"] },
  { query: "camisa sin variable", found: ["p1"] },
  { query: "QR-2", found: ["p2"] },
  { query: "QR-1", found: [] },
])("«$query» finds $found", ({ query, found }) => {
  expect(searchInventoryItems(products, query).map(({ id }) => id)).toEqual(found);
});

test("without a query the list stays as it is", () => {
  // With a blank query the very same array comes back, not a copy, so toBe compares by identity.
  expect(searchInventoryItems(products, " ")).toBe(products);
});

test("sold units are counted by product, and what is weighed by its weight", () => {
  const weighed = { inventoryId: "p2", quantity: 1, weightPricingEnabled: true, stockQuantity: 0.5 };
  // The padded productId wins over the id "x", and the last sale falls back to id: 2 + 1 = 3 for
  // p1. A sale without items and a line without any id add nothing.
  const sales = [
    { items: [{ productId: " p1 ", id: "x", quantity: 2 }, weighed] },
    {},
    { items: [{ id: "p1", quantity: 1 }, {}] },
  ];
  const soldUnits = countSoldUnits(sales);
  expect([soldUnits.get("p1"), soldUnits.get("p2")]).toEqual([3, 0.5]);
});

test("the count follows the store: a sale comes in, is corrected and is voided", () => {
  const sell = (quantity: number) => ({ items: [{ productId: "p1", quantity }] });
  const [first, second] = [sell(0.1), sell(0.2)];
  // The reused sale objects stand for sales that did not change. Replacing the second sale gives
  // 0.3 - 0.2 + 5 = 5.1, and voiding all leaves 0 rather than undefined, since the product keeps
  // its entry.
  const counts = [[first], [first, second], [first, sell(5)], [second], []].map((sales) =>
    countSoldUnits(sales).get("p1"),
  );
  expect(counts).toEqual([0.1, 0.3, 5.1, 0.2, 0]);
});

// An enabled QR code goes before the number of barcodes, and that number before the single
// barcode.
test.each([
  { product: { internalQrCode: "QR-1", barcode: "7", barcodes: shirt.barcodes }, label: "QR QR-1" },
  { product: { barcode: "7", barcodes: shirt.barcodes }, label: "1 códigos" },
  { product: { barcode: "7", internalQrCode: "QR-1", internalQrEnabled: false }, label: "7" },
  { product: {}, label: "Sin código" },
])("a product's code reads «$label»", ({ product, label }) => {
  expect(getProductCodeLabel({ id: "p", name: "Camisa", ...product })).toBe(label);
});
