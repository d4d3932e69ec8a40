/*
 * Feeds sample errors to describeSaleProcessingError and checks that the Spanish text contains the
 * expected fragment. Rows without a phase or restaurantMode get an empty phase and the shop
 * wording.
 */
import { expect, test } from "vitest";
import { describeSaleProcessingError } from "./saleErrorMessages";

test.each([
  { error: { code: "permission-denied" }, says: "No se pudo procesar la venta por permisos" },
  { error: { code: "permission-denied" }, restaurantMode: true, says: "No se pudo registrar el cobro por permisos" },
  { error: new Error("No document to update: inventory/x"), says: "ya no existe o no está sincronizado" },
  { error: new Error("Unsupported field value: undefined"), says: "datos antiguos incompatibles" },
  { error: new Error("socket closed"), says: "No se guardaron cambios incompletos." },
  {
    error: new Error("socket closed"),
    phase: "commit-sale",
    says: "No se pudo procesar la venta durante guardado de venta",
  },
  { error: { quorviInventorySyncMessage: "Falta stock de Café." }, says: "Falta stock de Café." },
])("a sale that the cloud refused says why: $says", ({ error, phase = "", restaurantMode = false, says }) => {
  // Only a fragment is compared, so the advice after it can be reworded freely. The phase
  // "commit-sale" appears in the text as its label.
  expect(describeSaleProcessingError(error, phase, restaurantMode)).toContain(says);
});
