import { isNumber, joinPrint, measureLetter, mergeOverlaps, type Print } from "../print";
import type { OcrRow } from "../textPage";
import { textInColumn } from "../textRows";
import { type ColumnKey, nameColumns } from "./columnNames";
import { type Column, matchColumns } from "./columnPlaces";
import { isInvoiceFooterRow } from "./lineText";

export interface TableSchema {
  /** The position of each column, and whether its numbers are percentages. */
  places: Partial<Record<ColumnKey, Column & { percent: boolean }>>;
  /** The meaning of each heading from left to right. Undefined for columns that aren't needed. */
  order: (ColumnKey | undefined)[];
}

/** The largest gap between the words of one cell, in widths of a letter. Columns are farther apart. */
const WORD_GAP = 0.85;

const MOST_COLUMNS = 40;

/**
 * Finds the columns of a table. Headings can be aligned in any way, so the values printed below them show where a
 * column ends. When several columns may hold the line's total, one schema for each of them is returned.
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

/** Finds the columns by the gaps between their values, which run down the whole page. */
function findPrintedColumns(rows: readonly OcrRow[]): Print[] {
  const end = rows.findIndex((row) => isInvoiceFooterRow(row.text));
  const table = end < 0 ? rows : rows.slice(0, end);
  const widestGap = WORD_GAP * measureLetter(table.flatMap(({ items }) => items));
  const products = table
    .map(({ items }) => joinPrint(items, widestGap))
    // Rows with fewer than two numbers are left out, since a note may run across all columns.
    .filter((cells) => cells.filter(holdsNumber).length >= 2);
  return mergeOverlaps(products.flat());
}

function holdsNumber({ items }: Print): boolean {
  return items.some(isNumber) && !items.some(({ text }) => /\p{L}/u.test(text));
}

/** Reads a heading in the order of its words, as it may be printed on two rows. */
function readHeading({ items }: Print, header: OcrRow): string {
  const inOrder = header.items.filter((item) => items.includes(item));
  return inOrder.map(({ text }) => text).join(" ");
}
