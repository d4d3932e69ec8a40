/*
 * Splits the rows by page, reads each page with every candidate column layout and keeps the lines
 * that score best. The winning layout is the only state passed between pages, so their order
 * matters. When it yields no lines, the page is read row by row, without columns.
 */
import type { InvoiceDraftLine } from "./draftLine";
import { scoreInvoiceLines } from "./draftScore";
import { readLooseLines } from "./lines/looseLines";
import { detectLineColumns, type TableSchema } from "./lines/tableColumns";
import { findTableHeader } from "./lines/tableHeader";
import { readTableLines } from "./lines/tableLines";
import type { OcrRow } from "./textPage";

/** Reads the products of all pages. A page without a table header uses the columns of the page before it. */
export function extractInvoiceLinesFromRows(rows: readonly OcrRow[]): InvoiceDraftLine[] {
  let carried: TableSchema[] = [];
  return listPages(rows).flatMap((page) => {
    const header = findTableHeader(page);
    const startIndex = header ? header.endIndex + 1 : 0;
    const schemas = header ? detectLineColumns(header.row, page.slice(startIndex)) : carried;
    const [best] = schemas
      .map((schema) => ({ schema, lines: readTableLines({ rows: page, schema, startIndex }) }))
      .sort((one, other) => scoreInvoiceLines(other.lines) - scoreInvoiceLines(one.lines));
    // Keeps the older schema when a header gives none, so later pages can still use it.
    if (best) carried = [best.schema];
    return best && best.lines.length > 0 ? best.lines : readLooseLines(page);
  });
}

function listPages(rows: readonly OcrRow[]): OcrRow[][] {
  const pages = new Map<number, OcrRow[]>();
  for (const row of rows) {
    const page = pages.get(row.page);
    if (page) page.push(row);
    else pages.set(row.page, [row]);
  }
  // The map keeps the order of arrival, so page 2 could otherwise come before page 1.
  return [...pages].sort(([one], [other]) => one - other).map(([, page]) => page);
}
