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

/**
 * Negative amounts may begin with "-": none of their signs calls a function or reads another cell, and people add them
 * up.
 */
const NEGATIVE_AMOUNT = /^-[\d.,$% \u00a0]*$/;
/**
 * Where cells are parted by semicolons, as in Colombia, a text goes on in a cell of its own behind each, and behind a line's end
 * in another row: the quotes around it count for the first cell alone.
 */
const CELL_WITH_FORMULA = /(^|;)(?=[=+\-@\t\r\n])/g;
const ROW_WITH_FORMULA = /[\r\n](?=[=+\-@\t])/g;

/**
 * A spreadsheet runs a text that begins like a formula, and others chose it: a supplier's name could send the table away.
 * Phone numbers with their country's code get the apostrophe too: "+573005551234" would turn into 5,73E+11.
 */
function defuseFormula(value: unknown): string {
  const text = toText(value);
  if (typeof value === "number" || NEGATIVE_AMOUNT.test(text)) return text;
  return text.replace(CELL_WITH_FORMULA, "$&'").replace(ROW_WITH_FORMULA, "$&'");
}
