import { parseInvoiceAmount, roundToCents } from "../amounts";
import type { InvoiceDraftLine } from "../draftLine";
import { collapseOcrText, type OcrRow } from "../textPage";
import { chooseQuantity, isConsistentLine, type LineAmounts, reconcileLineAmounts } from "./lineAmounts";
import { isInvoiceFooterRow, isLineDescription, isSkuLike, listNumbers, splitLeadingSku } from "./lineText";
import { columnText, type TableSchema } from "./tableColumns";
import { isTableHeaderRow } from "./tableHeader";

const TRUSTED = 0.92;
const DOUBTED = 0.55;

interface TableRows {
  /** Of one page. */
  rows: readonly OcrRow[];
  schema: TableSchema;
  startIndex: number;
}

/** Reads products column by column, until the table ends. */
export function readTableLines({ rows, schema, startIndex }: TableRows): InvoiceDraftLine[] {
  const lines: InvoiceDraftLine[] = [];
  for (const [index, row] of rows.entries()) {
    if (index < startIndex || isTableHeaderRow(row)) continue;
    if (isInvoiceFooterRow(row.text)) break;

    const { sku, description } = readName(row, schema);
    const amounts = readAmounts(row, schema);
    const previous = lines.at(-1);
    if (amounts.quantity === null && amounts.unitPrice === null && amounts.lineTotal === null) {
      if (previous && isLineDescription(description)) continueDescription(previous, description);
      continue;
    }
    const noisyQuantity = listNumbers(columnText(row, schema, "quantity")).length > 1;
    const line = { ...amounts, ...reconcileLineAmounts({ ...amounts, noisyQuantity }) };
    if (!isLineDescription(description) || !line.quantity || (line.unitPrice === null && line.lineTotal === null))
      continue;
    const confidence = Math.min(isConsistentLine(line) ? TRUSTED : DOUBTED, row.confidence);
    lines.push(buildTextLine(row, { ...line, id: `text-line-${row.page}-${index + 1}`, sku, description, confidence }));
  }
  return lines;
}

/** A long name goes on in the next row. */
export function continueDescription(line: InvoiceDraftLine, text: string): void {
  line.description = collapseOcrText(`${line.description} ${text}`);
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

/** A code stands in its own column, with the line's number at times, or in front of the name. */
function readName(row: OcrRow, schema: TableSchema): { sku: string; description: string } {
  const codeText = columnText(row, schema, "sku").slice(0, 120);
  const inCode = splitLeadingSku(codeText);
  const nameText = columnText(row, schema, "description").replace(TABLE_LINES, "");
  const name = splitLeadingSku(inCode.sku ? `${inCode.description} ${nameText}` : nameText);
  const codes = [inCode.sku, ...codeText.split(/[\s|]+/), name.sku];
  return { sku: codes.find(isSkuLike) ?? "", description: name.description };
}

/** Recognition takes the lines between columns for bars. */
const TABLE_LINES = /^[|\s]+|[|\s]+$/g;

function readAmounts(row: OcrRow, schema: TableSchema): LineAmounts {
  const unitPrice = parseInvoiceAmount(columnText(row, schema, "unitPrice"));
  const lineTotal = parseInvoiceAmount(columnText(row, schema, "lineTotal"));
  const discountText = columnText(row, schema, "discount");
  const discountValue = parseInvoiceAmount(discountText) ?? 0;
  const isPercentage = schema.discount?.percent || discountText.includes("%");

  return chooseQuantity(columnText(row, schema, "quantity"), (quantity) => {
    const fullPrice = (quantity ?? 0) * (unitPrice ?? 0);
    const discount = isPercentage ? roundToCents((fullPrice * discountValue) / 100) : discountValue;
    return { quantity, unitPrice, lineTotal, discount };
  });
}
