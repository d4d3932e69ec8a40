import { isNumber, joinPrint, measureLetter, mergeOverlaps, type Print } from "../print";
import type { OcrRow } from "../textPage";
import { textInColumn } from "../textRows";
import { type ColumnKey, nameColumns } from "./columnNames";
import { type Column, matchColumns } from "./columnPlaces";
import { isInvoiceFooterRow } from "./lineText";

export interface TableSchema {
  /** Where each column's text lies, and whether its numbers are percentages. */
  places: Partial<Record<ColumnKey, Column & { percent: boolean }>>;
  /** What the headings mean, from left to right. Undefined for those of no use here. */
  order: (ColumnKey | undefined)[];
}

/** In widths of a letter: the words of one cell stand closer, and columns farther apart. */
const WORD_GAP = 0.85;

const MOST_COLUMNS = 40;

/**
 * Headings stand left, right or in the middle of their columns, so the products' own print tells where each one ends. Where
 * several columns may hold the line's total, each is a way to read the table.
 */
export function detectLineColumns(header: OcrRow, rows: readonly OcrRow[]): TableSchema[] {
  const letter = measureLetter(header.items);
  const headings = joinPrint(header.items, WORD_GAP * letter);
  const texts = headings.map((heading) => readHeading(heading, header));
  const names = nameColumns(texts);
  const printed = findPrintedColumns(rows);
  if (!names || headings.length > MOST_COLUMNS || printed.length > MOST_COLUMNS) return [];

  const { columns, totals } = names;
  const numbers = [columns.quantity, columns.unitPrice, ...totals];
  const places = matchColumns(
    headings.map((heading, index) => {
      const holds = numbers.includes(index) ? "numbers" : index === columns.description ? "names" : "anything";
      return { ...heading, holds };
    }),
    printed.length > 0 ? printed : headings,
    letter,
  );
  const toSchema = (positions: Partial<Record<ColumnKey, number>>): TableSchema => {
    const keys = Object.keys(positions) as ColumnKey[];
    return {
      places: Object.fromEntries(
        Object.entries(positions).flatMap(([key, index]) => {
          const place = places[index];
          return place ? [[key, { ...place, percent: texts[index]?.includes("%") }]] : [];
        }),
      ),
      order: texts.map((_, index) => keys.find((key) => positions[key] === index)),
    };
  };
  return totals.length > 0 ? totals.map((lineTotal) => toSchema({ ...columns, lineTotal })) : [toSchema(columns)];
}

export function columnText(row: OcrRow, schema: TableSchema, key: ColumnKey): string {
  const column = schema.places[key];
  return column ? textInColumn(row, column.start, column.end) : "";
}

/** Down the page, the values of one column leave a gap to those of the next. */
function findPrintedColumns(rows: readonly OcrRow[]): Print[] {
  const end = rows.findIndex((row) => isInvoiceFooterRow(row.text));
  const table = end < 0 ? rows : rows.slice(0, end);
  const widestGap = WORD_GAP * measureLetter(table.flatMap(({ items }) => items));
  const products = table
    .map(({ items }) => joinPrint(items, widestGap))
    // A note may run across all columns.
    .filter((cells) => cells.filter(holdsNumber).length >= 2);
  return mergeOverlaps(products.flat());
}

function holdsNumber({ items }: Print): boolean {
  return items.some(isNumber) && !items.some(({ text }) => /\p{L}/u.test(text));
}

/** A heading may have two rows, which are read one after the other. */
function readHeading({ items }: Print, header: OcrRow): string {
  const inOrder = header.items.filter((item) => items.includes(item));
  return inOrder.map(({ text }) => text).join(" ");
}
