import { sum } from "../../core/rules/rounding";
import { toNullableNumber } from "../invoiceReader/draftLine";
import { invoiceReaderLimits } from "../invoiceReader/limits";

/** A fault in the draft. Only a missing number is a warning; all others prevent the confirmation. */
export interface InvoiceDraftIssue {
  code: string;
  severity: "error" | "warning";
  message: string;
  /** The position of the line, from 0. Missing when the fault concerns the whole invoice. */
  lineIndex?: number;
}

export interface InvoiceDraftValidation {
  valid: boolean;
  issues: InvoiceDraftIssue[];
  /** The sum of the lines that have a quantity and a price. */
  calculatedSubtotal: number | null;
}

type Figure = number | null;

/** The invoice to check. Somebody may still be typing it, so any field can be missing. */
export interface CheckedInvoice {
  documentNumber?: string;
  lines?: readonly CheckedLine[];
  totals?: { subtotal?: Figure; discount?: Figure; tax?: Figure; charges?: Figure; total?: Figure };
}

interface CheckedLine {
  description?: string;
  quantity?: Figure;
  unitPrice?: Figure;
  discount?: Figure;
  tax?: Figure;
  lineTotal?: Figure;
}

type FoundError = readonly [code: string, message: string];

const tooManyLines: FoundError = [
  "too-many-lines",
  `La factura supera ${invoiceReaderLimits.maxLines} lineas. Quorvi no truncara productos; dividela o solicita procesamiento asistido.`,
];
const missingLines: FoundError = [
  "missing-lines",
  "No se detectaron productos. Agregalos manualmente antes de continuar.",
];
const missingDocumentNumber: InvoiceDraftIssue = {
  code: "missing-document-number",
  severity: "warning",
  message: "No se detecto el numero de factura.",
};

/** Differences up to this amount are due to rounding. It is in the invoice's own currency. */
const DEFAULT_TOLERANCE = 2;

/** Checks whether the amounts of an invoice are consistent. It is fast enough to run on every key press. */
export function validateInvoiceDraft(
  draft: CheckedInvoice,
  { tolerance = DEFAULT_TOLERANCE } = {},
): InvoiceDraftValidation {
  const lines = Array.isArray(draft.lines) ? (draft.lines as CheckedLine[]) : [];
  const figures = lines.map(readFigures);
  const values = figures.flatMap(({ value }) => value ?? []);
  const calculatedSubtotal = values.length > 0 ? sum(values) : null;
  const lineTaxes = sum(figures.map(({ tax }) => Math.max(0, tax ?? 0)));
  const issues = [
    ...listErrors([lines.length > invoiceReaderLimits.maxLines && tooManyLines]),
    ...lines.flatMap((line, lineIndex) => checkInvoiceLine(line, lineIndex, tolerance)),
    ...checkTotals(draft.totals ?? {}, { calculatedSubtotal, lineTaxes }, tolerance),
    ...listErrors([lines.length === 0 && missingLines]),
    ...(draft.documentNumber?.trim() ? [] : [missingDocumentNumber]),
  ];
  return { valid: issues.every(({ severity }) => severity === "warning"), issues, calculatedSubtotal };
}

function readFigures(line: CheckedLine) {
  const quantity = toNullableNumber(line.quantity);
  const unitPrice = toNullableNumber(line.unitPrice);
  const discount = toNullableNumber(line.discount) ?? 0;
  // The value of the line by its quantity, price and discount.
  const value = quantity === null || unitPrice === null ? null : quantity * unitPrice - discount;
  return {
    quantity,
    unitPrice,
    discount,
    tax: toNullableNumber(line.tax),
    total: toNullableNumber(line.lineTotal),
    value,
  };
}

/** Lists the faults of a single line. */
export function checkInvoiceLine(
  line: CheckedLine,
  lineIndex: number,
  tolerance = DEFAULT_TOLERANCE,
): InvoiceDraftIssue[] {
  const { quantity, unitPrice, discount, tax, total, value } = readFigures(line);
  const number = lineIndex + 1;
  const highestDiscount = (quantity ?? 0) * (unitPrice ?? 0) + tolerance;
  const errors = listErrors([
    differ(value, total, tolerance) && [
      "line-total-mismatch",
      `La linea ${number} no coincide: cantidad por costo menos descuento da ${write(value)}, pero el documento indica ${write(total)}.`,
    ],
    (quantity === null || quantity <= 0) && [
      "invalid-quantity",
      `La cantidad de la linea ${number} debe ser mayor que cero.`,
    ],
    (unitPrice === null || unitPrice < 0) && [
      "invalid-unit-price",
      `El costo de la linea ${number} no puede ser negativo ni quedar vacio.`,
    ],
    (discount < 0 || discount > highestDiscount) && [
      "invalid-line-discount",
      `El descuento de la linea ${number} no es valido.`,
    ],
    isNegative(tax) && ["invalid-line-tax", `El impuesto de la linea ${number} no puede ser negativo.`],
    isNegative(total) && ["invalid-line-total", `El total de la linea ${number} no puede ser negativo.`],
    !line.description?.trim() && ["missing-description", `La linea ${number} necesita una descripcion.`],
  ]);
  return errors.map((error) => ({ ...error, lineIndex }));
}

interface LineSums {
  calculatedSubtotal: Figure;
  lineTaxes: number;
}

function checkTotals(
  totals: NonNullable<CheckedInvoice["totals"]>,
  { calculatedSubtotal, lineTaxes }: LineSums,
  tolerance: number,
): InvoiceDraftIssue[] {
  const subtotal = toNullableNumber(totals.subtotal);
  const discount = toNullableNumber(totals.discount) ?? 0;
  const tax = toNullableNumber(totals.tax) ?? 0;
  const charges = toNullableNumber(totals.charges) ?? 0;
  const total = toNullableNumber(totals.total);
  const expectedTotal = subtotal === null ? null : subtotal - discount + tax + charges;
  return listErrors([
    differ(calculatedSubtotal, subtotal, tolerance) && [
      "subtotal-mismatch",
      `La suma de lineas (${write(calculatedSubtotal)}) no coincide con el subtotal (${write(subtotal)}).`,
    ],
    subtotal !== null &&
      discount > subtotal + tolerance && [
        "invalid-invoice-discount",
        "El descuento general no puede superar el subtotal.",
      ],
    [discount, tax, charges, total].some(isNegative) && [
      "negative-invoice-total",
      "Los descuentos, impuestos y totales no pueden ser negativos.",
    ],
    lineTaxes > 0 &&
      differ(lineTaxes, tax, tolerance) && [
        "tax-total-mismatch",
        `La suma de impuestos por linea (${write(lineTaxes)}) no coincide con los impuestos (${write(tax)}).`,
      ],
    differ(expectedTotal, total, tolerance) && [
      "invoice-total-mismatch",
      `Subtotal menos descuentos mas impuestos${charges ? " y otros cargos" : ""} da ${write(expectedTotal)}, pero el total indica ${write(total)}.`,
    ],
  ]);
}

function listErrors(found: readonly (false | FoundError)[]): InvoiceDraftIssue[] {
  return found.flatMap((error) => (error ? { code: error[0], severity: "error", message: error[1] } : []));
}

function differ(one: Figure, other: Figure, tolerance: number): boolean {
  return one !== null && other !== null && Math.abs(one - other) > tolerance;
}

function isNegative(figure: Figure): boolean {
  return figure !== null && figure < 0;
}

/**
 * Formats an amount as invoices print it, with two decimals and no thousands separators, so that the person can find it
 * there.
 */
function write(amount: Figure): string {
  return (amount ?? 0).toFixed(2);
}
