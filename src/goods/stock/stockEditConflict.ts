export const STOCK_EDIT_CONFLICT =
  "El stock o sus precios cambiaron mientras editabas. Cierra y vuelve a abrir para revisar los datos actuales.";

/**
 * Refuses an edit because its product has changed since it was opened. The code tells support which rule refused it.
 */
export function raiseStockEditConflict(code = ""): never {
  throw new Error(code ? `[${code}] ${STOCK_EDIT_CONFLICT}` : STOCK_EDIT_CONFLICT);
}

export function isStockEditConflict(error: unknown): error is Error {
  return error instanceof Error && error.message.endsWith(STOCK_EDIT_CONFLICT);
}
