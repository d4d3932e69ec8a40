import type { OcrItem, OcrRow } from "../textPage";
import { average, getCentreX, mergeOcrRows, textInColumn } from "../textRows";
import { wholeWords } from "../wholeWords";

const HEADER_WORDS = [
  wholeWords("descripci[oó]n|description|producto|product|art[ií]culo|detalle|concepto"),
  wholeWords("cant|cantidad|qty|quantity"),
  wholeWords("precio|price|valor|unitario|total|importe|amount"),
];

/** It names what was bought, how much of it, and for how much. */
export function isTableHeaderRow(row: OcrRow): boolean {
  return HEADER_WORDS.every((words) => words.test(row.text));
}

export interface TableHeader {
  row: OcrRow;
  startIndex: number;
  endIndex: number;
}

const MOST_HEADER_ROWS = 3;

/** A header may be printed on up to three rows of one page. */
export function findTableHeader(rows: readonly OcrRow[]): TableHeader | null {
  for (const [startIndex, first] of rows.entries()) {
    const run: [OcrRow, ...OcrRow[]] = [first];
    for (let endIndex = startIndex; endIndex < startIndex + MOST_HEADER_ROWS; endIndex += 1) {
      const next = rows[endIndex];
      if (next?.page !== first.page) break;
      if (next !== first) run.push(next);
      const row = mergeOcrRows(run);
      if (isTableHeaderRow(row)) return { row, startIndex, endIndex };
    }
  }
  return null;
}

const COLUMN_NAMES = {
  sku: /^(?:c[oó]digo|code|sku|ref|referencia|item)\.?$/i,
  description: /descrip|product|art[ií]culo|detalle|concepto/i,
  quantity: wholeWords("cant|cantidad|qty|quantity"),
  unitPrice: /precio|price|unitario|vr?\.?\s*unit/i,
  lineTotal: /total|importe|bruto|amount/i,
  discount: /descuento|dcto|dto|discount/i,
  tax: /iva|impuesto|tax/i,
};

/** Columns that nobody reads; they only end their neighbours. */
const SUPPORT_COLUMN = /^(?:color|emp|empaque|unidad|u\/m|um|und|presentaci[oó]n|lote|n[oº°.]+)$/i;

export type ColumnKey = keyof typeof COLUMN_NAMES;

interface TableColumn {
  start: number;
  end: number;
  /** Its numbers are percentages. */
  percent: boolean;
}

export type TableSchema = Partial<Record<string, TableColumn>>;

/** Where the columns lie, each up to halfway to its neighbour. None where the header doesn't tell them apart. */
export function detectLineColumns(header: OcrRow): TableSchema | null {
  const centres = Object.entries(COLUMN_NAMES).flatMap(([key, name]) => {
    const centre = columnCentre(header, name);
    return centre === null ? [] : [{ key, centre }];
  });
  const keys = new Set(centres.map(({ key }) => key));
  if (!keys.has("description") || !keys.has("quantity")) return null;
  if (!keys.has("unitPrice") && !keys.has("lineTotal")) return null;

  const supports = header.items.filter(({ text }) => SUPPORT_COLUMN.test(text));
  const columns = [
    ...centres,
    ...supports.map((item, index) => ({ key: `support-${index + 1}`, centre: getCentreX(item) })),
  ].sort((one, other) => one.centre - other.centre);
  const borders = columns.slice(1).map(({ centre }, index) => ({ centre, before: columns[index]?.centre ?? 0 }));
  if (borders.some(({ centre, before }) => centre - before < 1)) return null;

  const middles = borders.map(({ centre, before }) => (centre + before) / 2);
  return Object.fromEntries(
    columns.map(({ key }, index) => {
      const start = middles[index - 1] ?? Number.NEGATIVE_INFINITY;
      const end = middles[index] ?? Number.POSITIVE_INFINITY;
      return [key, { start, end, percent: textInColumn(header, start, end).includes("%") }];
    }),
  );
}

/** In the middle of every piece of the header that names it. */
export function columnCentre(row: OcrRow, name: RegExp): number | null {
  const pieces: OcrItem[] = row.items.filter(({ text }) => name.test(text));
  return pieces.length > 0 ? average(pieces.map(getCentreX)) : null;
}

export function columnText(row: OcrRow, schema: TableSchema, key: ColumnKey): string {
  const column = schema[key];
  return column ? textInColumn(row, column.start, column.end) : "";
}
