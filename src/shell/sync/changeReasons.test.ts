/*
 * Pins the exact Spanish sentences that people read when a change is refused, fails or leaves
 * stock to put right. Two small builders make operations in the needed state, a table runs
 * explainError over one case after another, and the last test covers explainStockNote. Nothing is
 * stored or sent.
 */
import { expect, test } from "vitest";
import { STOCK_EDIT_CONFLICT } from "../../goods/stock/stockEditConflict";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { explainError, explainStockNote } from "./changeReasons";

/**
 * The extra fields are spread last so that they override the status and error a new operation
 * starts with.
 */
const createChange = (entityType: OutboxOperation["entityType"], payload: object, fields: object = {}) => ({
  ...createOutboxOperation({ storeId: "s1", entityType, entityId: "r1", payload: { ...payload } }),
  ...fields,
});

/**
 * Called without conflicts it still passes an empty list, which is how the rows below reach the
 * general sentence of a code instead of one that names a product.
 */
const refuse = (lastError: string, ...conflicts: object[]) =>
  createChange("sale", {}, { status: "conflict", lastError, providerResult: { conflicts } });

// The rows follow the branches of explainError. Two short products give two sentences joined by a
// space, and 0.375 is written 0,375. The amount needs the no-break space that the money format
// puts after the sign; an ordinary space would fail. The last row has no error yet and so expects
// an empty string.
test.each([
  {
    change: refuse(
      "stock-insufficient",
      { name: "Leche", requested: 3, available: 1 },
      { name: "Queso", requested: 0.375, available: 0 },
    ),
    reason:
      "No alcanza el stock de Leche: se necesitan 3 y hay 1. No alcanza el stock de Queso: se necesitan 0,375 y hay 0.",
  },
  { change: refuse("missing-product", { name: "Leche" }), reason: "Leche ya no existe en el inventario." },
  { change: refuse("stock-insufficient"), reason: "No alcanza el stock." },
  { change: refuse("anything-else"), reason: "La nube no lo aceptó. Sigue guardado en este dispositivo." },
  {
    change: createChange("sale", {}, { status: "failed", lastError: "timeout" }),
    reason: "No se pudo enviar. Quorvi lo intentará de nuevo.",
  },
  {
    change: createChange("product", {}, { status: "failed", lastError: "Missing or insufficient permissions." }),
    reason: "Este perfil no tiene permiso para enviarlo. Subirá cuando entre uno que lo tenga.",
  },
  {
    change: createChange("product", {}, { status: "conflict", lastError: "inventory-product-outdated" }),
    reason: STOCK_EDIT_CONFLICT,
  },
  {
    change: createChange(
      "sale",
      { canceledRecord: { total: 24_000 } },
      { status: "conflict", lastError: "remote-year-closed" },
    ),
    reason: "Su año ya se cerró sin restar $\u00a024.000. Las unidades volvieron al inventario.",
  },
  {
    change: createChange(
      "supplier_payment",
      { payment: { isCreditNote: true } },
      { status: "conflict", lastError: "supplier-payable-missing" },
    ),
    reason: "La compra de esta deuda se descartó. Revisa con el proveedor el pago o la nota crédito.",
  },
  { change: refuse("remote-missing"), reason: "Ya se había eliminado en otro dispositivo." },
  {
    change: createChange("layaway", {}, { status: "failed", lastError: "earlier-change-pending" }),
    reason: "Espera a que suba un cambio anterior.",
  },
  { change: createChange("sale", {}), reason: "" },
])("it says why it isn't in the cloud: $reason", ({ change, reason }) => {
  // The comparison is exact, so a changed comma or accent in a sentence fails here too.
  expect(explainError(change)).toBe(reason);
});

// The whole list is compared, which also proves that neither sentence about a saved cart appears
// when its flag is absent.
test("it says what a sale couldn't take from the stock, and what a void couldn't give back", () => {
  const milk = { productId: "milk", name: "Leche", quantity: 1.5 };
  const coffee = { productId: "coffee", name: "Café (Claro)", quantity: 2 };
  const note = { operation: createChange("sale", {}), untakenStock: [milk], unreturnedStock: [coffee] };
  expect(explainStockNote(note)).toEqual([
    "Ya está en la nube.",
    "Sin descontar 1,5 de Leche: ya no está en el inventario.",
    "Sin devolver 2 de Café (Claro): ya no está en el inventario.",
  ]);
  // The same missing milk gets another reason once the operation accepts the shortage.
  // unreturnedStock is left out, so this also runs the default for an absent list.
  const passed = { operation: createChange("sale", {}, { acceptsShortage: true }), untakenStock: [milk] };
  expect(explainStockNote(passed)).toContain("Sin descontar 1,5 de Leche: no había más en el inventario.");
});
