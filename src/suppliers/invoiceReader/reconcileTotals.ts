import { roundToCents, withinTolerance } from "./amounts";
import type { InvoiceDraftLine } from "./draftLine";
import type { HeaderFields } from "./headerFields";
import { computeLineValue, isConsistentLine } from "./lines/lineAmounts";

interface ReconciledTotals {
  subtotal: number | null;
  discount: number;
  tax: number | null;
  total: number | null;
  /** Warnings for the person who reviews the invoice, in the order of the form. */
  warnings: string[];
  /** True when an amount had to be computed, or when it contradicts another one. */
  needAttention: boolean;
}

type ReadTotals = Pick<HeaderFields, "subtotal" | "discount" | "tax" | "taxes" | "total">;

/** Compares the amounts that were read with each other and with the lines, and computes a missing one. */
export function reconcileTotals(read: ReadTotals, lines: readonly InvoiceDraftLine[]): ReconciledTotals {
  const warnings: string[] = [];
  const linesAgree = lines.every(isConsistentLine);
  if (!linesAgree) {
    warnings.push(
      "Hay cantidades, precios o descuentos que no coinciden con el total de su línea. Se conservaron los valores leídos para que puedas corregirlos.",
    );
  }

  const lineSum = lines.length > 0 ? roundToCents(lines.reduce((sum, line) => sum + computeLineValue(line), 0)) : null;
  const asRead = chooseAmounts(read, lines, lineSum);
  const pricesHaveTaxes = havePricesTaxes(asRead, lineSum);
  const chosen = pricesHaveTaxes ? { ...asRead, subtotal: lineSum, discount: 0, tax: 0 } : asRead;
  if (pricesHaveTaxes) {
    warnings.push("Los precios de los productos ya incluyen los impuestos; por eso no se suman otra vez.");
  }
  const subtotalAgrees = withinTolerance(chosen.subtotal, lineSum);
  if (chosen.subtotal === null && lineSum !== null) {
    warnings.push("El subtotal se reconstruyó con la suma de las líneas detectadas; confírmalo antes de continuar.");
  } else if (chosen.subtotal !== null && !subtotalAgrees) {
    warnings.push(
      "El subtotal leído no coincide con la suma interna de los productos. Revisa si falta o sobra una línea antes de confirmar.",
    );
  }

  const { discount } = chosen;
  const subtotal = chosen.subtotal ?? lineSum;
  let { tax, total } = chosen;
  if (subtotal !== null && total !== null && tax === null) {
    const rebuilt = roundToCents(total - subtotal + discount);
    if (rebuilt >= 0) {
      tax = rebuilt;
      warnings.push(
        "Los impuestos se reconstruyeron conciliando subtotal, descuentos y total; confírmalos antes de continuar.",
      );
    }
  }
  if (subtotal !== null && tax !== null && total === null) {
    total = roundToCents(subtotal - discount + tax);
    warnings.push(
      "El total se reconstruyó conciliando subtotal, descuentos e impuestos; confírmalo antes de continuar.",
    );
  }
  if (subtotal !== null && tax !== null && !withinTolerance(subtotal - discount + tax, total)) {
    warnings.push(
      "El total leído no coincide con subtotal menos descuentos más impuestos. Corrige los valores antes de confirmar.",
    );
  }

  const taxIsRebuilt = chosen.tax === null && (tax ?? 0) > 0;
  const needAttention = !linesAgree || !subtotalAgrees || taxIsRebuilt || chosen.total === null;
  return { subtotal, discount, tax, total, warnings, needAttention };
}

/**
 * Returns true when the prices include the taxes. Supermarkets print such prices, and below them how much of the total
 * is taxes.
 */
function havePricesTaxes({ subtotal, tax, total }: Amounts, lineSum: number | null): boolean {
  return Boolean(tax) && withinTolerance(lineSum, total) && !withinTolerance(lineSum, subtotal);
}

type Amounts = Pick<ReconciledTotals, "subtotal" | "discount" | "tax" | "total">;

/**
 * Returns the amounts as they were read, if they add up to the total. Otherwise it tries two other readings: the sum of
 * all taxes, since each may have its own row, and no discount, since the lines may already include it.
 */
function chooseAmounts(read: ReadTotals, lines: readonly InvoiceDraftLine[], lineSum: number | null): Amounts {
  const asRead = {
    subtotal: read.subtotal.value,
    discount: read.discount.value ?? 0,
    tax: read.tax.value,
    total: read.total.value,
  };
  const bases: Amounts[] = [asRead];
  const isDiscounted = lines.some((line) => line.discount > 0);
  if (isDiscounted && asRead.subtotal !== null) bases.unshift({ ...asRead, subtotal: lineSum, discount: 0 });
  const allTaxes = read.taxes.length > 1 ? read.taxes.reduce((sum, tax) => sum + tax, 0) : asRead.tax;
  const readings = bases.flatMap((base) => [base, { ...base, tax: allTaxes }]);
  const agrees = ({ subtotal, discount, tax, total }: Amounts) =>
    subtotal !== null && tax !== null && withinTolerance(subtotal - discount + tax, total);
  return readings.find(agrees) ?? asRead;
}
