import type { ImportEntryPlan } from "./entryPlan";

/** Whoever enters goods hears it: their cost counts as capital once they are sold, and only a withdrawal takes it out again. */
export const IMPORT_PAYMENT_ADVICE =
  "Quorvi no descuenta el pago de la importación. Si aún no lo hiciste, regístralo en Finanzas como retiro de capital.";

const FAULTS: Record<string, (name: string) => string> = {
  receipt_missing_id: () => "registra la recepción primero",
  import_item_missing: (name) => `«${name}» ya no está en la importación`,
  inventory_product_missing: (name) => `elige el producto del inventario que recibe «${name}»`,
};

/**
 * Tells why a plan can't be carried out, as the end of a sentence. Returns an empty text when the plan gives no known
 * reason.
 */
export function describePlanFault({ errors: [error = ""] }: Pick<ImportEntryPlan, "errors">): string {
  const codeAt = error.lastIndexOf(":") + 1;
  return FAULTS[error.slice(codeAt)]?.(error.slice(0, codeAt - 1)) ?? "";
}
