/*
 * Pins down which codes are suggested for a typed text, in which order and with how many units,
 * using a shirt with a variant and a plain soap.
 */
import { expect, test } from "vitest";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { listCodeSuggestions } from "./codeSuggestions";

const shirt: InventoryProduct = {
  id: "shirt",
  name: "Camiseta",
  stock: 7,
  barcode: "77-0",
  internalQrCode: "QR-0",
  barcodes: [
    { code: "77-1", quantity: 3 },
    { code: "77-2", quantity: 5, active: false },
  ],
  variants: [
    {
      id: "s",
      name: "Talla S",
      stock: 4,
      internalQrCode: "QR-S",
      barcode: "S-0",
      barcodes: [{ code: "S-1", quantity: 1 }],
    },
  ],
};
/**
 * Its barcode begins like the shirt's, so one query reaches both products.
 */
const soap: InventoryProduct = { id: "soap", name: "Jabón", stock: 2, barcode: "77-9" };

// The inactive "77-2" is never expected. "QR-0" shows 4, the stock of the variant, and not the 7
// noted on the shirt itself.
test.each([
  { typed: "7", codes: [] },
  { typed: " 77 ", codes: ["77-1 3", "77-0 7", "77-9 2"] },
  { typed: "qr", codes: ["QR-0 4 QR interno", "QR-S 4 Talla S"] },
  { typed: "talla s", codes: ["QR-S 4 Talla S", "S-1 1 Talla S", "S-0 4 Talla S"] },
  { typed: "jabon", codes: ["77-9 2"] },
])("'$typed' is in the codes $codes", ({ typed, codes }) => {
  const suggestions = listCodeSuggestions([shirt, soap], typed);
  const read = suggestions.map(({ code, quantity, variantName = "" }) => `${code} ${quantity} ${variantName}`.trim());
  expect(read).toEqual(codes);
});

test("a product isn't warned of its own codes, nor of more than eight", () => {
  expect(listCodeSuggestions([shirt, soap], "77", "shirt").map(({ product }) => product)).toEqual([soap]);
  // All twelve match with different ids and codes, so only the limit can bring them down to eight.
  const many = Array.from({ length: 12 }, (_, place) => ({ ...soap, id: `${place}`, barcode: `77-${place}` }));
  expect(listCodeSuggestions(many, "77")).toHaveLength(8);
});
