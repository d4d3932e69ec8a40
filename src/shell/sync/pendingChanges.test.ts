import { expect, test } from "vitest";
import { STOCK_EDIT_CONFLICT } from "../../inventory/stock/stockEditConflict";
import { createOutboxOperation } from "../../local-first/outbox";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { getOutboxOperationTitle } from "./changeTitles";
import { explainStockNote, explainWaiting } from "./pendingChanges";

const createChange = (entityType: OutboxOperation["entityType"], payload: object, fields: object = {}) => ({
  ...createOutboxOperation({ storeId: "s1", entityType, entityId: "r1", payload: { ...payload } }),
  ...fields,
});

test.each([
  { change: createChange("sale", { sale: { orderNumber: "QV-1", name: "Marta" } }), title: "Venta #QV-1" },
  { change: createChange("customer", { customer: { name: "Marta" } }), title: "Cliente Marta" },
  { change: createChange("order", {}), title: "Pedido #r1" },
  { change: createChange("import", { title: "Mayo" }), title: "Operacion Mayo" },
  {
    change: createChange("sale", { type: "reversal", originalRecord: { invoiceNumber: "QV-2" } }),
    title: "Reverso #QV-2",
  },
])("a change is called $title", ({ change, title }) => {
  expect(getOutboxOperationTitle(change)).toBe(title);
});

const refuse = (lastError: string, ...conflicts: object[]) =>
  createChange("sale", {}, { status: "conflict", lastError, providerResult: { conflicts } });

test.each([
  {
    change: refuse(
      "stock-insufficient",
      { name: "Leche", requested: 3, available: 1 },
      { name: "Queso", requested: 0.375, available: 0 },
    ),
    reasons: [
      "No alcanza el stock de Leche: se necesitan 3 y hay 1.",
      "No alcanza el stock de Queso: se necesitan 0,375 y hay 0.",
    ],
  },
  { change: refuse("missing-product", { name: "Leche" }), reasons: ["Leche ya no existe en el inventario."] },
  { change: refuse("stock-insufficient"), reasons: ["No alcanza el stock."] },
  { change: refuse("anything-else"), reasons: ["La nube no lo aceptó. Sigue guardado en este dispositivo."] },
  {
    change: createChange("sale", {}, { status: "failed", lastError: "timeout" }),
    reasons: ["No se pudo enviar. Quorvi lo intentará de nuevo."],
  },
  {
    change: createChange("product", {}, { status: "failed", lastError: "Missing or insufficient permissions." }),
    reasons: ["Este perfil no tiene permiso para enviarlo. Subirá cuando entre uno que lo tenga."],
  },
  {
    change: createChange("product", {}, { status: "conflict", lastError: "inventory-product-outdated" }),
    reasons: [STOCK_EDIT_CONFLICT],
  },
  { change: refuse("remote-missing"), reasons: ["Ya se había eliminado en otro dispositivo."] },
  {
    change: createChange("layaway", {}, { status: "failed", lastError: "earlier-change-pending" }),
    reasons: ["Espera a que suba un cambio anterior."],
  },
])("it says why it waits: $reasons.0", ({ change, reasons }) => {
  expect(explainWaiting(change, true)).toEqual(reasons);
});

test("it says what a sale couldn't take from the stock, and what a void couldn't give back", () => {
  const milk = { productId: "milk", name: "Leche", quantity: 1.5 };
  const coffee = { productId: "coffee", name: "Café (Claro)", quantity: 2 };
  const note = { operation: createChange("sale", {}), untakenStock: [milk], unreturnedStock: [coffee] };
  expect(explainStockNote(note)).toEqual([
    "Ya está en la nube.",
    "Sin descontar 1,5 de Leche: ya no está en el inventario.",
    "Sin devolver 2 de Café (Claro): ya no está en el inventario.",
  ]);
});
