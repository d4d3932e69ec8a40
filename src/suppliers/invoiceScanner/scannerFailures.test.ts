/*
 * Checks which failure messages reach the person as they are, which are swapped for a known text
 * and which give way to the fallback.
 */
import { expect, test } from "vitest";
import { describeScannerFailure } from "./scannerFailures";

test.each([
  [new Error("  El archivo está vacío. "), "El archivo está vacío."],
  [new Error("invoice-scanner-pos-variant-required"), "Falta elegir la variante de un producto."],
  [new Error("El servicio respondió INVOICE_SCANNER-quota_1."), "No se pudo."],
  [new Error("Bad authorization header"), "No se pudo."],
  [new Error("internal"), "No se pudo."],
  [
    Object.assign(new Error("Firebase Storage: An unknown error occurred."), { code: "storage/unknown" }),
    "No se pudo.",
  ],
  [undefined, "No se pudo."],
])("%o reads as a sentence", (failure, text) => {
  // A `storage/` code is enough for the fallback, even beside a readable message.
  expect(describeScannerFailure(failure, "No se pudo.")).toBe(text);
});
