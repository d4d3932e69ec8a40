import { toText } from "./text";

/** How a table is written; programs rely on it. */
interface CsvForm {
  lineBreak?: "\n" | "\r\n";
  /** False for quotes around those cells alone that can't be read without. */
  quotesAll?: boolean;
}

/** A table for people, who open it in a spreadsheet, and for programs. Nothing follows its last line. */
export function writeCsv(
  rows: readonly (readonly unknown[])[],
  { lineBreak = "\n", quotesAll = true }: CsvForm = {},
): string {
  const writeCell = (value: unknown) => {
    const text = defuseFormula(value);
    return quotesAll || /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
  };
  return rows.map((row) => row.map(writeCell).join(",")).join(lineBreak);
}

/** A spreadsheet runs a text that begins like a formula, and others chose it: a supplier's name could send the table away. */
function defuseFormula(value: unknown): string {
  const text = toText(value);
  return typeof value !== "number" && /^[=+\-@\t\r]/.test(text) ? `'${text}` : text;
}
