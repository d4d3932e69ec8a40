/*
 * Writes the Spanish texts that present a stock lot: a title taken from its origin or its place in
 * the list, and the moment it came in.
 */
import { formatDateAndTime } from "../../../core/rules/dateTexts";
import { firstText } from "../../../core/rules/text";
import type { StockLotEntry } from "../../../goods/stock/stockLotBreakdown";

/** Names a lot by its position in the list of the whole stock, in which units without a lot count too. */
export const nameLot = (place: number) => `Ingreso ${place + 1}`;

export function describeLot(entry: StockLotEntry, place: number): string {
  const title = describeOrigin(entry, place);
  return entry.variantName ? `${title} · ${entry.variantName}` : title;
}

/**
 * The order of the checks matters: a legacy entry gets its fixed title whatever its id or source.
 * The place counts only when nothing else names the lot, so place 0 gives "Ingreso 1".
 */
function describeOrigin(entry: StockLotEntry, place: number): string {
  if (entry.legacy) return "Stock anterior, sin ingreso detallado";
  if (entry.id.startsWith("initial-")) return "Stock inicial al crear el producto";
  return entry.source === "product_editor" ? "Stock añadido al editar producto" : nameLot(place);
}

export function describeIntakeTime(entry: StockLotEntry): string {
  if (entry.legacy) return "No se conserva la cantidad ni la fecha original.";
  return writeMoment(firstText(entry.createdAt, entry.receivedAt));
}

export const writeMoment = (moment: unknown) => formatDateAndTime(moment, "Fecha no registrada");
