/**
 * Characters with which a spreadsheet would begin a formula and run it, although "-20 % en camisetas" is a normal
 * title. A space before them makes it a text, and buyers don't see that space.
 */
const FORMULA_START = /^[=+\-@]/;

/**
 * Writes a table of comma-separated values, with the names of the columns in the first line. Missing cells are empty.
 */
export function buildFeedCsv<Column extends string>(
  columns: readonly Column[],
  rows: readonly Partial<Record<Column, string>>[],
): string {
  const lines = rows.map((row) => columns.map((column) => encodeCell(column, row[column] ?? "")).join(","));
  return [columns.join(","), ...lines].join("\n");
}

function encodeCell(column: string, text: string): string {
  // The id is never changed, because the network recognizes products by it. Nobody can type one, so it can't be a
  // formula.
  const cell = column !== "id" && FORMULA_START.test(text) ? ` ${text}` : text;
  return /[",\r\n]/.test(cell) ? `"${cell.replaceAll('"', '""')}"` : cell;
}
