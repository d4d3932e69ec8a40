import type { OcrRow } from "../textPage";
import { mergeOcrRows } from "../textRows";
import { wholeWords } from "../wholeWords";

const HEADER_WORDS = [
  wholeWords("descripci[oó]n|description|producto|product|art[ií]culo|detalle|concepto"),
  wholeWords("cant|cantidad|qty|quantity"),
  wholeWords("precio|price|valor|unitario|total|importe|amount"),
];

/** Returns true when the row has headings for the product, its quantity and an amount. */
export function isTableHeaderRow(row: OcrRow): boolean {
  return HEADER_WORDS.every((words) => words.test(row.text));
}

interface TableHeader {
  row: OcrRow;
  startIndex: number;
  endIndex: number;
}

const MOST_HEADER_ROWS = 3;

/**
 * Finds the header of the table. It may be printed on up to three rows of a page, and rows above it aren't part of it.
 */
export function findTableHeader(rows: readonly OcrRow[]): TableHeader | null {
  for (const endIndex of rows.keys()) {
    for (let startIndex = endIndex; startIndex > endIndex - MOST_HEADER_ROWS; startIndex -= 1) {
      const run = joinRows(rows, startIndex, endIndex);
      if (!run) break;
      if (isTableHeaderRow(run)) return addNamesBelow(rows, { row: run, startIndex, endIndex });
    }
  }
  return null;
}

/** The words with which a heading can continue in the next row. */
const NAME_ENDS = new Set(
  "unit unitario unidad total neto bruto detalle venta iva inc impuesto valor precio dcto descuento de con sin %".split(
    " ",
  ),
);

/** Adds a row that continues the headings, such as "unitario" below "Valor". */
function addNamesBelow(rows: readonly OcrRow[], header: TableHeader): TableHeader {
  const endIndex = header.endIndex + 1;
  const row = endIndex - header.startIndex < MOST_HEADER_ROWS ? joinRows(rows, header.startIndex, endIndex) : null;
  const words = rows[endIndex]?.text.toLowerCase().match(/[^\s.|()$]+/g) ?? [];
  if (!row || words.length === 0 || !words.every((word) => NAME_ENDS.has(word))) return header;
  return addNamesBelow(rows, { ...header, row, endIndex });
}

function joinRows(rows: readonly OcrRow[], startIndex: number, endIndex: number): OcrRow | null {
  const [first, ...others] = startIndex < 0 ? [] : rows.slice(startIndex, endIndex + 1);
  const isWhole = others.length === endIndex - startIndex && others.every(({ page }) => page === first?.page);
  return first && isWhole ? mergeOcrRows([first, ...others]) : null;
}
