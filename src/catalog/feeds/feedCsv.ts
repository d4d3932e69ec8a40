/**
 * A spreadsheet would take these for the beginning of a formula, and run it, though "-20 % en camisetas" is a title like any
 * other. A blank before them makes it a text there, and buyers don't see it.
 */
const FORMULA_START = /^[=+\-@]/;

/** A table of comma-separated values: the columns' names, then a line for each row. Missing cells are empty. */
export function buildFeedCsv<Column extends string>(
  columns: readonly Column[],
  rows: readonly Partial<Record<Column, string>>[],
): string {
  const lines = rows.map((row) => columns.map((column) => encodeCell(column, row[column] ?? "")).join(","));
  return [columns.join(","), ...lines].join("\n");
}

function encodeCell(column: string, text: string): string {
  // By its id the network knows a product again: it stays as it is, and nobody can write one.
  const cell = column !== "id" && FORMULA_START.test(text) ? ` ${text}` : text;
  return /[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}
