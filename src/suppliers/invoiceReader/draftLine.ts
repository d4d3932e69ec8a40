import { asArray, toText } from "../../core/rules/text";
import { type ConfidenceLevel, invoiceConfidenceLevels, invoiceReaderLimits } from "./limits";

/** A rectangle in the units of the page that it was read from. */
export interface TextBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** A value from the document's head, with the place where it was read and how certain it is. */
export interface InvoiceFieldReading {
  value: string | number | null;
  /** The certainty from 0 to 1, as everywhere in a draft. */
  confidence: number;
  confidenceLabel: ConfidenceLevel;
  source: string;
  page: number | null;
  bounds: TextBounds | null;
}

export interface InvoiceDraftLine {
  id: string;
  /** The supplier's own code for the product. */
  sku: string;
  /** A standard barcode or a lot number. */
  barcode: string;
  description: string;
  quantity: number | null;
  unit: string;
  unitPrice: number | null;
  discount: number;
  tax: number;
  lineTotal: number | null;
  confidence: number;
  source: string;
  page: number | null;
  bounds: TextBounds | null;
  requiresReview: boolean;
}

/** Returns the text on one line, without characters that no screen can show. */
export function cleanInvoiceText(value: unknown, maxLength = 500): string {
  return toText(value)
    .replace(/[^\P{Cc}\t\n\r\x80-\x9f]/gu, "")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, maxLength);
}

/** Returns null for an empty value, since that isn't the same as 0. */
export function toNullableNumber(value: unknown): number | null {
  if (value === "" || value === null || value === undefined) return null;
  const number = Number(value);
  return Number.isFinite(number) ? number : null;
}

/** Returns a certainty from 0 to 1. Some readers give percentages. */
export function normalizeConfidence(value: unknown): number {
  const number = Number(value);
  if (!Number.isFinite(number)) return 0;
  return Math.min(1, Math.max(0, number > 1 ? number / 100 : number));
}

export function confidenceLevelOf(value: unknown): ConfidenceLevel {
  const confidence = normalizeConfidence(value);
  if (confidence >= 0.9) return invoiceConfidenceLevels.HIGH;
  if (confidence >= 0.65) return invoiceConfidenceLevels.MEDIUM;
  return confidence > 0 ? invoiceConfidenceLevels.LOW : invoiceConfidenceLevels.NONE;
}

interface ReadingPlace {
  confidence?: number;
  source?: string;
  page?: number | null;
  bounds?: TextBounds | null;
}

export function buildInvoiceFieldReading(
  value: InvoiceFieldReading["value"] = "",
  { confidence = 0, source = "", page = null, bounds = null }: ReadingPlace = {},
): InvoiceFieldReading {
  return {
    value,
    confidence: normalizeConfidence(confidence),
    confidenceLabel: confidenceLevelOf(confidence),
    source: cleanInvoiceText(source, 40),
    page: toPageNumber(page),
    bounds: copyBounds(bounds),
  };
}

/** Reads a line from any reader, or from the form in which somebody corrected it. */
export function normalizeInvoiceDraftLine(line: Partial<Record<keyof InvoiceDraftLine, unknown>>): InvoiceDraftLine {
  return {
    id: cleanInvoiceText(line.id, 120),
    sku: cleanInvoiceText(line.sku, 120),
    barcode: cleanInvoiceText(line.barcode, 120),
    description: cleanInvoiceText(line.description),
    quantity: toNullableNumber(line.quantity),
    unit: cleanInvoiceText(line.unit, 24),
    unitPrice: toNullableNumber(line.unitPrice),
    discount: toNullableNumber(line.discount) ?? 0,
    tax: toNullableNumber(line.tax) ?? 0,
    lineTotal: toNullableNumber(line.lineTotal),
    confidence: normalizeConfidence(line.confidence),
    source: cleanInvoiceText(line.source, 40),
    page: toPageNumber(line.page),
    bounds: (line.bounds as TextBounds | undefined) ?? null,
    requiresReview: line.requiresReview !== false,
  };
}

export function assertInvoiceLineLimit<Line>(lines: readonly Line[] | null | undefined): Line[] {
  const list = asArray(lines as Line[] | null | undefined);
  const { maxLines } = invoiceReaderLimits;
  if (list.length <= maxLines) return list;
  throw new Error(
    `La factura contiene mas de ${maxLines} lineas. Dividela o solicita procesamiento asistido; Quorvi no truncara productos.`,
  );
}

function toPageNumber(page: unknown): number | null {
  return typeof page === "number" && Number.isInteger(page) && page >= 1 ? page : null;
}

function copyBounds(bounds: TextBounds | null): TextBounds | null {
  if (!bounds) return null;
  const { x, y, width, height } = bounds;
  return [x, y, width, height].every(Number.isFinite) ? { x, y, width, height } : null;
}
