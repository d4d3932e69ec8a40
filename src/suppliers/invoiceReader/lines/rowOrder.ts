import { joinPrint, measureLetter, type Print } from "../print";
import { collapseOcrText, type OcrRow } from "../textPage";
import type { ColumnKey } from "./columnNames";
import { listNumbers } from "./lineText";
import { columnText, type TableSchema } from "./tableColumns";

/** Returns the text of a row in a column. */
export type RowTexts = (key: ColumnKey) => string;

/**
 * The largest gap within a cell, in widths of a letter. Words, and numbers that belong together, stand closer than two
 * columns.
 */
const CELL_GAP = 1.5;

const AMOUNTS = ["quantity", "unitPrice", "lineTotal"] as const satisfies ColumnKey[];

/** Lists the headings that can have a cell in a row: all of them, or all but those that are often left empty. */
export function listPossibleOrders({ order }: TableSchema): (ColumnKey | undefined)[][] {
  const known = order.filter((key) => key !== undefined);
  const leaveOut = (...empty: ColumnKey[]) => known.filter((key) => !empty.includes(key));
  return [order, known, leaveOut("discount"), leaveOut("tax"), leaveOut("discount", "tax")];
}

/**
 * Reads a row whose values no longer stand under their headings, because a long code or name has pushed them aside.
 * They are still in the order of the headings. Returns undefined when the row isn't pushed, or when its amounts don't
 * match the headings.
 */
export function readPushedRow(
  row: OcrRow,
  schema: TableSchema,
  order: readonly (ColumnKey | undefined)[],
): RowTexts | undefined {
  const name = order.indexOf("description");
  const behind = order.slice(name + 1);
  const cells = joinPrint(row.items, CELL_GAP * measureLetter(row.items)).map(readCell);
  const inFront = cells.splice(0, cells.length - behind.length);
  const pushed = AMOUNTS.filter((key) => behind.includes(key));
  const read = (key: ColumnKey) => cells[behind.indexOf(key)] ?? "";
  const isWhole = inFront.length > 0 && !isAmount(inFront.at(-1)) && pushed.every((key) => isAmount(read(key)));
  const hasOtherNumbers = (key: ColumnKey) =>
    listNumbers(read(key)).join() !== listNumbers(columnText(row, schema, key)).join();
  if (!isWhole || !pushed.some(hasOtherNumbers)) return undefined;

  // The code and the name may stand so close together that they were read as one cell.
  const hasCode = inFront.length > name && order.includes("sku");
  const texts: Partial<Record<ColumnKey, string>> = {
    sku: hasCode ? inFront[order.indexOf("sku")] : "",
    description: (hasCode ? inFront.slice(name) : inFront).join(" "),
  };
  const isBehindName = (key: ColumnKey) => schema.order.indexOf(key) > schema.order.indexOf("description");
  return (key) => texts[key] ?? (isBehindName(key) ? read(key) : columnText(row, schema, key));
}

const readCell = ({ items }: Print) => collapseOcrText(items.map(({ text }) => text).join(" "));

/** Returns true for texts such as "10", "$ 3.800" or "10 UN". */
const isAmount = (text = "") => /^[^\p{L}\d]*\d[\d.,]*(?!\S*\p{L}{3})/u.test(text);
