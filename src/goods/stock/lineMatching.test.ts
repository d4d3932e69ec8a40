/*
 * Checks how a stored or cart line is traced to its product, then to a variant and code within it,
 * and which barcode the line is taken to sell from. The first table goes through findLineProduct's
 * fallbacks, the second runs findLineSource on a single product with variants, and the last test
 * covers getLineBarcode, on which both lookups rely.
 */
import { describe, expect, test } from "vitest";
import type { InventoryProduct } from "../model/productRecord";
import { findLineProduct, findLineSource, getLineBarcode, type StockLine } from "./lineMatching";

const inventory: InventoryProduct[] = [
  { id: "café", name: "Café Olé", barcode: "770" },
  { id: "agua", name: "Agua", barcodes: [{ code: "A-1", quantity: 2 }] },
  { id: "jugo", name: "Jugo", variants: [{ name: "Mora", barcodes: [{ code: "J-1", quantity: 1 }] }] },
  { id: "pan-1", name: "Pan" },
  { id: "pan-2", name: "PAN" },
];

// The id "gone" belongs to no product, so these rows get past the id lookup and reach the code or
// the name.
test.each<{ line: StockLine; found: string | undefined; why: string }>([
  { line: { productId: " agua ", name: "Café Olé" }, found: "agua", why: "its id, before its name" },
  { line: { id: "gone", barcodeCode: "770" }, found: "café", why: "the product's barcode" },
  { line: { id: "gone", scannedBarcode: "A-1" }, found: "agua", why: "one of the product's codes" },
  { line: { id: "gone", barcodeCode: "J-1" }, found: "jugo", why: "a variant's code" },
  { line: { id: "gone", productName: "cafe ole" }, found: "café", why: "a name that differs in accents" },
  { line: { id: "gone", name: "Pan" }, found: undefined, why: "nothing, where two products share the name" },
  { line: { id: "gone" }, found: undefined, why: "nothing, where it says nothing" },
])("a line finds its product by $why", ({ line, found }) => {
  // Without a match, product must be undefined and productId keeps the line's own reference, here
  // "gone".
  expect(findLineProduct(inventory, line)).toMatchObject({
    product: found && { id: found },
    productId: found ?? "gone",
  });
});

describe("a line's variant", () => {
  // The order matters: "1,5 l" equals no name exactly, and loosely it fits "1.5 L" and "15 L"
  // alike, so the first in the list wins. "15 l" repeats the large one's name, so only its id can
  // reach it.
  const drink: InventoryProduct = {
    id: "drink",
    name: "Gaseosa",
    variants: [
      { id: "sin-variable", name: "Sin variable" },
      { id: "small", name: "1.5 L", barcode: "SMALL" },
      { id: "large", name: "15 L", barcodes: [{ code: "L-1", quantity: 4 }] },
      { id: "old", name: "15 l" },
    ],
  };

  // "SMALL" is a variant's plain barcode, not an entry in barcodes, so it finds the variant but no
  // code. "L-1" overrides the named small variant, since only the large one counts that code.
  test.each<{ line: StockLine; variant: string | undefined; code?: string }>([
    { line: { variantId: "old", variantName: "15 L" }, variant: "old" },
    { line: { variantName: "15 L" }, variant: "large" },
    { line: { variantName: "1,5 l" }, variant: "small" },
    { line: { selectedVariant: { id: "LARGE" } }, variant: "large" },
    { line: { barcodeCode: "SMALL" }, variant: "small" },
    { line: { barcodeCode: "L-1" }, variant: "large", code: "L-1" },
    { line: { variantId: "small", barcodeCode: "L-1" }, variant: "large", code: "L-1" },
    { line: { variantId: "sin-variable" }, variant: undefined },
    { line: {}, variant: undefined },
  ])("of $line is $variant", ({ line, variant, code }) => {
    const source = findLineSource(drink, line);
    expect(source.variant?.id).toBe(variant);
    expect(source.variantCode?.code).toBe(code);
    // A product with variants needs one named, so this flag is true exactly when no variant was
    // found.
    expect(source.needsVariant).toBe(!variant);
  });
});

test("the product's own barcode is a line's code only where no choice of a code was recorded", () => {
  expect(getLineBarcode({ barcode: "770" })).toBe("770");
  // An empty string is a recorded choice of no code, so the product's "770" must not step in.
  expect(getLineBarcode({ barcodeCode: "", scannedBarcode: "", barcode: "770" })).toBe("");
  expect(getLineBarcode({ barcodeCode: "", scannedBarcode: " A-1 ", barcode: "770" })).toBe("A-1");
});
