/*
 * Describes a failed sale in a small record and keeps the latest ones on the device.
 * `buildPosSaleDiagnostic` clips texts and limits lists, so the record stays bounded however large
 * the cart is. `storePosSaleDiagnostic` takes that record and puts it at the front of its store's
 * list. Nothing is stored until the caller passes the record on.
 */
import { toFields } from "../rules/cloudValues";
import { asArray, toText } from "../rules/text";
import { readStoredJson, writeStored } from "../runtime/deviceStorage";

/** The steps of recording a sale, as messages name them. Others go without a name. */
export const posSalePhaseLabels: Readonly<Record<string, string>> = {
  "inventory-plan": "validacion de inventario",
  "batch-inventory": "preparacion de inventario",
  "public-form-customer": "cliente de formulario/catalogo",
  "order-payload": "preparacion de pedido",
  "sale-payload": "preparacion de venta",
  "authorization-log": "registro de autorizacion",
  "commit-order": "guardado de pedido",
  "commit-sale": "guardado de venta",
  "commit-batch": "guardado atomico",
  "reference-validation": "validacion de referencias",
};

/**
 * Each field may be missing, and `error` is unknown because code can throw anything, plain texts
 * included.
 */
interface FailedSale {
  activeStoreId?: string;
  phase?: string;
  error?: unknown;
  cart?: readonly object[];
  inventoryPlan?: readonly object[];
  paymentMethod?: string;
  hasShipping?: boolean;
  isOnline?: boolean;
  isEditingExistingSale?: boolean;
  isEditingOrderOnly?: boolean;
  loadedCatalogOrderId?: string;
  loadedSavedCartId?: string;
}

export type PosSaleDiagnostic = ReturnType<typeof buildPosSaleDiagnostic>;

/**
 * Limits the cart lines, the plan entries and the field names listed for each plan entry.
 */
const MAX_ROWS = 12;

/** Where a sale broke, and with what in the cart: enough for support, and small enough to keep. */
export function buildPosSaleDiagnostic({
  activeStoreId = "",
  phase = "",
  error,
  cart = [],
  inventoryPlan = [],
  paymentMethod = "",
  hasShipping = false,
  isOnline = true,
  isEditingExistingSale = false,
  isEditingOrderOnly = false,
  loadedCatalogOrderId = "",
  loadedSavedCartId = "",
}: FailedSale) {
  // A thrown text has none of these fields, so the name falls back to `Error` and the message to
  // the text itself.
  const { name, code, message, quorviInventorySyncMessage } = toFields(error);
  return {
    version: 1,
    createdAt: new Date().toISOString(),
    storeId: clip(activeStoreId, 120),
    phase: clip(phase, 80),
    phaseLabel: posSalePhaseLabels[phase.trim()] ?? "",
    error: {
      name: clip(name || "Error", 80),
      code: clip(code, 80),
      message: clip(quorviInventorySyncMessage || message || error, 280),
    },
    context: {
      cartCount: cart.length,
      inventoryDeltaCount: inventoryPlan.length,
      paymentMethod: clip(paymentMethod, 80),
      hasShipping,
      isOnline,
      isEditingExistingSale,
      isEditingOrderOnly,
      loadedCatalogOrder: loadedCatalogOrderId.trim() !== "",
      loadedSavedCart: loadedSavedCartId.trim() !== "",
    },
    cartItems: cart.slice(0, MAX_ROWS).map(describeLine),
    inventoryPlan: inventoryPlan.slice(0, MAX_ROWS).map(describePlanEntry),
  };
}

/**
 * For ids and names the first filled field wins, so lines of different shapes fit one record. A
 * variant's own object is asked only where the line has no direct field.
 */
function describeLine(line: object) {
  const fields = toFields(line);
  const variant = toFields(fields.variant);
  const quantity = Number(fields.quantity);
  // A missing or unreadable quantity becomes 0, since JSON would write NaN or Infinity as null.
  // The text `2` gives 2.
  return {
    productId: clip(fields.productId || fields.inventoryId || fields.id, 140),
    name: clip(fields.name || fields.productName, 140),
    quantity: Number.isFinite(quantity) ? quantity : 0,
    variantId: clip(fields.variantId || variant.id, 100),
    variantName: clip(fields.variantName || variant.name, 100),
    componentStockEnabled: Boolean(fields.componentStockEnabled),
    componentGroupId: clip(fields.componentGroupId, 140),
    componentRequirementCount: asArray(fields.componentRequirements).length,
  };
}

/**
 * Keeps only the names of the fields in `after`, not their values: a stock of 1 is recorded as
 * `stock`.
 */
function describePlanEntry(entry: object) {
  const { productId, before, after } = toFields(entry);
  return {
    productId: clip(productId, 140),
    hasBefore: Boolean(before),
    hasAfter: Boolean(after),
    afterKeys: Object.keys(toFields(after)).slice(0, MAX_ROWS),
  };
}

const MAX_KEPT = 10;

/** Keeps the newest of each store on the device. Where that isn't possible, the sale has trouble enough. */
export function storePosSaleDiagnostic(diagnostic: PosSaleDiagnostic): void {
  // Sales without a store id share the list named `store`.
  const key = `quorvi-pos-sale-processing-diagnostics-v1:${diagnostic.storeId || "store"}`;
  // The new one goes in front, so the cut drops the oldest: with ten kept, an eleventh pushes out
  // the first.
  const kept = [diagnostic, ...asArray(readStoredJson(key))].slice(0, MAX_KEPT);
  writeStored(key, JSON.stringify(kept));
  // The newest is also kept under its own key, where it can be read without the list.
  writeStored(`${key}:last`, JSON.stringify(diagnostic));
}

/** The text in one line, cut to this length. */
function clip(value: unknown, length: number): string {
  // Whitespace is joined before the cut, so the length applies to the final text. A space at
  // either end stays.
  return toText(value).replace(/\s+/g, " ").slice(0, length);
}
