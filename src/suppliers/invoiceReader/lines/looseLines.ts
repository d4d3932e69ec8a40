import { parseInvoiceAmount } from "../amounts";
import type { InvoiceDraftLine } from "../draftLine";
import type { OcrRow } from "../textPage";
import { chooseQuantity } from "./lineAmounts";
import { isInvoiceFooterRow, isLineDescription, splitLeadingSku } from "./lineText";
import { buildTextLine, joinNames } from "./tableLines";

/** Matches a name, a quantity, a price and a total: "Tornillo 3/8 10 1.200 12.000". */
const LINE = /^(?<name>.{2,300}?)\s(?<quantity>\d+(?:[.,]\d+)?)\s\$?\s?(?<price>[\d.,]+)\s\$?\s?(?<total>[\d.,]+)$/;

/** Finds telephone numbers, since "Cel. 310 555 1234" looks like a product too. */
const TELEPHONE = /(?<![a-z])(?:tel|tels|cel|pbx|fax|m[oó]vil|whatsapp)[.:\s]*\(?\+?\d{3}/i;

/** Finds the bars and brackets that text recognition makes of a table's lines: "12) | 18.500". */
const TABLE_LINES = /(?<=(?:^|\s)[\d.,]+)[|\])}]+|(?<=\s)[|[{]+\s?(?=\$?\d)/g;

const MOST_CONFIDENCE = 0.7;

/** Reads products from a table without a header. The columns are unknown, so each row is read by its own pattern. */
export function readLooseLines(rows: readonly OcrRow[]): InvoiceDraftLine[] {
  const lines: InvoiceDraftLine[] = [];
  for (const [index, row] of rows.entries()) {
    if (isInvoiceFooterRow(row.text)) {
      if (lines.length > 0) break;
      continue;
    }
    if (!isLineDescription(row.text) || TELEPHONE.test(row.text)) continue;

    const parts = row.text.replace(TABLE_LINES, "").match(LINE)?.groups;
    const previous = lines.at(-1);
    if (!parts) {
      if (previous && !/\d{3}/.test(row.text)) previous.description = joinNames(previous.description, row.text);
      continue;
    }
    const unitPrice = parseInvoiceAmount(parts.price);
    const lineTotal = parseInvoiceAmount(parts.total);
    const amounts = chooseQuantity(parts.quantity ?? "", (quantity) => ({
      quantity,
      unitPrice,
      lineTotal,
      discount: 0,
    }));
    const name = splitLeadingSku(parts.name ?? "");
    if (!isLineDescription(name.description) || !amounts.quantity || unitPrice === null || lineTotal === null) continue;
    const confidence = Math.min(MOST_CONFIDENCE, row.confidence);
    lines.push(buildTextLine(row, { ...amounts, ...name, id: `fallback-line-${row.page}-${index + 1}`, confidence }));
  }
  return lines;
}
