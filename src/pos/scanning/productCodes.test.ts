/*
 * Checks which codes of a product are listed as having units, and which of them are suggested for
 * a typed text. Both tests share one shirt whose codes differ in where they stand and whether they
 * have units.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { findCodeSuggestions, listProductCodesWithStock } from "./productCodes";

/**
 * Three codes must stay out, each for its own reason: C-9 has no units, C-8 is inactive, and QR-L
 * belongs to a variant without stock.
 */
const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camiseta",
  internalQrCode: "QR-0",
  barcodes: [
    { code: "C-0", quantity: 1 },
    { code: "C-9", quantity: 0 },
    { code: "C-8", quantity: 5, active: false },
  ],
  variants: [
    { id: "s", name: "Talla S", stock: 4, internalQrCode: "QR-S" },
    { id: "m", name: "Talla M", stock: 2, barcodes: [{ code: "C-2", quantity: 2 }] },
    { id: "l", name: "Talla L", stock: 0, internalQrCode: "QR-L" },
  ],
};

test("a product's codes are those with units to sell, its variants' included", () => {
  // QR-0 stands for the whole product, so it shows the sum of the variants, 4 + 2 + 0 = 6.
  const rows = listProductCodesWithStock(shirt, [shirt]);
  expect(rows.map(({ code, quantity, variantName, scope }) => [code, quantity, variantName ?? scope])).toEqual([
    ["C-0", 1, "Producto"],
    ["QR-0", 6, "QR interno"],
    ["QR-S", 4, "Talla S"],
    ["C-2", 2, "Talla M"],
  ]);
});

// One letter is too short to search. Spaces around the text and the hyphen in a code don't matter.
// "camiseta talla" leaves out C-0 and QR-0, because their rows have no variant name.
test.each([
  { typed: "c", codes: [] },
  { typed: " c2 ", codes: ["C-2"] },
  { typed: "camiseta talla", codes: ["QR-S", "C-2"] },
  { typed: "77", codes: ["77-0", "77-1", "77-2", "77-3", "77-4", "77-5", "77-6", "77-7"] },
])("$typed suggests $codes", ({ typed, codes }) => {
  const soap = { id: "soap", name: "Jabón", barcode: "77-9", barcodes: [] as { code: string; quantity: number }[] };
  // Twelve codes match, more than the eight that may be suggested.
  for (let index = 0; index < 12; index++) soap.barcodes.push({ code: `77-${index}`, quantity: 1 });
  const suggestions = findCodeSuggestions([shirt, soap], typed);
  expect(suggestions.map((suggestion) => typeof suggestion === "object" && suggestion.code)).toEqual(codes);
});
