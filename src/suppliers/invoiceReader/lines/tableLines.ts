import { extractAmounts, parseInvoiceAmount, roundToCents } from "../amounts";
import type { InvoiceDraftLine } from "../draftLine";
import { collapseOcrText, type OcrRow } from "../textPage";
import {
  chooseQuantity,
  isConsistentLine,
  type LineAmounts,
  type ReadAmounts,
  reconcileLineAmounts,
} from "./lineAmounts";
import { isInvoiceFooterRow, isLineDescription, isSkuLike, listNumbers, splitLeadingSku } from "./lineText";
import { listPossibleOrders, type RowTexts, readPushedRow } from "./rowOrder";
import { columnText, type TableSchema } from "./tableColumns";
import { isTableHeaderRow } from "./tableHeader";

const TRUSTED = 0.92;
/** The confidence of a line that was read by the order of its cells alone, but whose amounts are consistent. */
const GUESSED = 0.7;
const DOUBTED = 0.55;

interface TableRows {
  /** The rows of one page. */
  rows: readonly OcrRow[];
  schema: TableSchema;
  startIndex: number;
}

/** Reads the products column by column, until the table ends. */
export function readTableLines({ rows, schema, startIndex }: TableRows): InvoiceDraftLine[] {
  const lines: InvoiceDraftLine[] = [];
  let beginning = "";
  for (const [index, row] of rows.entries()) {
    if (index < startIndex || isTableHeaderRow(row)) continue;
    if (isInvoiceFooterRow(row.text)) break;

    const { texts, isPushed } = readRow(row, schema);
    const { sku, description } = readName(texts);
    const amounts = readAmounts(texts, schema);
    if (amounts.quantity === null && amounts.unitPrice === null && amounts.lineTotal === null) {
      const previous = lines.at(-1);
      if (!isLineDescription(description)) continue;
      if (beginning || beginsNextName(rows, index, !previous)) beginning = joinNames(beginning, description);
      else if (previous) previous.description = joinNames(previous.description, description);
      continue;
    }
    const line = leaveTaxOut(reconcileLineAmounts(amounts), texts("tax"));
    const name = { sku, description: joinNames(beginning, description) };
    beginning = "";
    const hasPrice = line.unitPrice !== null || line.lineTotal !== null;
    if (!isLineDescription(name.description) || !line.quantity || !hasPrice) continue;
    const trust = isPushed ? GUESSED : TRUSTED;
    const confidence = Math.min(isConsistentLine(line) ? trust : DOUBTED, row.confidence);
    lines.push(buildTextLine(row, { ...line, ...name, id: `text-line-${row.page}-${index + 1}`, confidence }));
  }
  return lines;
}

/**
 * Reads a row by the position of its cells, or by the order of the headings when the two disagree. When some headings
 * seem to have no cell in the row, that is only a guess, so the amounts have to be consistent.
 */
function readRow(row: OcrRow, schema: TableSchema): { texts: RowTexts; isPushed: boolean } {
  const placed: RowTexts = (key) => columnText(row, schema, key);
  const addsUp = (texts: RowTexts) => isConsistentLine(readAmounts(texts, schema));
  for (const order of listPossibleOrders(schema)) {
    const texts = readPushedRow(row, schema, order);
    const isFull = order === schema.order;
    if (texts && (addsUp(texts) || (isFull && !addsUp(placed)))) return { texts, isPushed: true };
  }
  return { texts: placed, isPushed: false };
}

/** The largest distance between the rows of one cell, in heights of a letter. Two products are farther apart. */
const LINE_SPACING = 1.85;

/**
 * Returns true when a row without amounts begins the name of the next product. Usually a long name continues below its
 * amounts, but if these are printed in the middle of the cell, the name begins above them.
 */
function beginsNextName(rows: readonly OcrRow[], index: number, isFirst: boolean): boolean {
  const [above, row, below] = [rows[index - 1], rows[index], rows[index + 1]];
  if (!above || !row || !below) return false;
  const distance = below.y - row.y;
  const isInNextCell = distance < LINE_SPACING * (row.bounds?.height ?? 0);
  return distance < 0.9 * (row.y - above.y) || (isFirst && isInNextCell);
}

export function joinNames(one: string, next: string): string {
  return collapseOcrText(`${one} ${next}`);
}

type ReadLine = LineAmounts & Pick<InvoiceDraftLine, "id" | "sku" | "description" | "confidence">;

export function buildTextLine(row: OcrRow, line: ReadLine): InvoiceDraftLine {
  return {
    ...line,
    barcode: "",
    unit: "",
    tax: 0,
    source: "document-text",
    page: row.page,
    bounds: row.bounds,
    requiresReview: true,
  };
}

/** Finds the product code. It stands in its own column, sometimes with the line's number, or in front of the name. */
function readName(texts: RowTexts): { sku: string; description: string } {
  const codeText = texts("sku").slice(0, 120);
  const inCode = splitLeadingSku(codeText);
  const nameText = texts("description");
  const name = splitLeadingSku((inCode.sku ? `${inCode.description} ${nameText}` : nameText).replace(TABLE_LINES, ""));
  const codes = [inCode.sku, ...codeText.split(/[\s|]+/), name.sku];
  return { sku: codes.find(isSkuLike) ?? "", description: name.description };
}

/** Finds the bars and brackets that text recognition makes of the lines between columns. */
const TABLE_LINES = /^[|[\]\s]+|[|[\]\s]+$/g;

/**
 * Reads an amount from a column. When a heading wasn't recognised, two columns look like one, with the price on the
 * left and the total on the right.
 */
function readColumnAmount(text: string, position: 0 | -1): number | null {
  const numbers = text.match(/\d[\d.,]*/g) ?? [];
  return numbers.length > 1 ? (extractAmounts(text).at(position) ?? null) : parseInvoiceAmount(text);
}

function readAmounts(texts: RowTexts, { places }: TableSchema): ReadAmounts {
  const unitPrice = readColumnAmount(texts("unitPrice"), 0);
  const lineTotal = readColumnAmount(texts("lineTotal"), -1);
  const discountText = texts("discount");
  const discountValue = parseInvoiceAmount(discountText) ?? 0;
  const isPercentage = places.discount?.percent || discountText.includes("%");
  const quantityText = texts("quantity");

  const amounts = chooseQuantity(quantityText, (quantity) => {
    const line = { quantity, unitPrice, lineTotal, discount: discountValue };
    return isPercentage ? { ...line, discount: computeDiscount(line, discountValue / 100) } : line;
  });
  return { ...amounts, hasNoisyQuantity: listNumbers(quantityText).length > 1 };
}

/**
 * Removes the taxes from the line's total. Some invoices include them there, while the price has none, and name them as
 * a rate or as an amount.
 */
function leaveTaxOut(line: LineAmounts, taxText: string): LineAmounts {
  const tax = parseInvoiceAmount(taxText);
  if (!tax || line.lineTotal === null || isConsistentLine(line)) return line;
  const untaxed = [line.lineTotal - tax, line.lineTotal / (1 + tax / 100)];
  return untaxed.map((lineTotal) => ({ ...line, lineTotal: roundToCents(lineTotal) })).find(isConsistentLine) ?? line;
}

/**
 * Computes a discount from its percentage. When the quantity or the price is missing, the full price is computed from
 * the discounted total.
 */
function computeDiscount({ quantity, unitPrice, lineTotal }: LineAmounts, share: number): number {
  const isKnown = quantity !== null && unitPrice !== null;
  const fullPrice = isKnown || share >= 1 ? (quantity ?? 0) * (unitPrice ?? 0) : (lineTotal ?? 0) / (1 - share);
  return roundToCents(fullPrice * share);
}
