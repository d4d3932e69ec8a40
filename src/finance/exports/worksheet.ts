import { toText } from "../../core/rules/text";

/** Cells by the heading of their column. */
export type SheetRow = Record<string, unknown>;

const MAX_COLUMNS = 16_384;
/** The most rows that a spreadsheet can have below its headings. */
const MAX_ROWS = 1_048_575;
const LONGEST_TEXT = 32_767;
const EMPTY_SHEET_COLUMN = "Estado";

const STYLE = { text: 0, header: 1, number: 2 };

/** How many rows are written before the page may do something else. */
const ROWS_AT_ONCE = 100;

/** Writes a sheet in parts, since it may hold years: headings that stay in sight, a filter over them, and the rows. */
export function* writeWorksheet(rows: readonly SheetRow[]): Generator<string> {
  const columns = listColumns(rows);
  if (columns.length > MAX_COLUMNS || rows.length > MAX_ROWS) throw new Error("finance-workbook-sheet-limit");
  const letters = columns.map((_, index) => getColumnLetters(index));
  const range = `A1:${letters.at(-1)}${rows.length + 1}`;
  const writeRow = (number: number, writeCell: (name: string, place: string) => string) => {
    const cells = columns.map((name, column) => writeCell(name, `${letters[column]}${number}`));
    return `<row r="${number}">${cells.join("")}</row>`;
  };
  yield [
    `<dimension ref="${range}"/>`,
    '<sheetViews><sheetView workbookViewId="0">',
    '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>',
    `<cols>${columns.map(buildColumn).join("")}</cols><sheetData>`,
    writeRow(1, (name, place) => buildTextCell(place, name, STYLE.header)),
  ].join("");
  for (let start = 0; start < rows.length; start += ROWS_AT_ONCE) {
    const part = rows.slice(start, start + ROWS_AT_ONCE);
    yield part.map((row, index) => writeRow(start + index + 2, (name, place) => buildCell(place, row[name]))).join("");
  }
  yield `</sheetData><autoFilter ref="${range}"/>`;
}

/** The columns of all rows, in the order in which they first appear. */
function listColumns(rows: readonly SheetRow[]): string[] {
  const names = new Set<string>();
  for (const row of rows) for (const name of Object.keys(row)) names.add(name);
  return names.size ? [...names] : [EMPTY_SHEET_COLUMN];
}

/** Counts like a spreadsheet: A to Z, AA to ZZ, AAA … */
function getColumnLetters(index: number): string {
  const rest = Math.floor(index / 26);
  return (rest > 0 ? getColumnLetters(rest - 1) : "") + String.fromCharCode(65 + (index % 26));
}

function buildColumn(name: string, index: number): string {
  const width = Math.min(45, Math.max(18, name.length + 2));
  return `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`;
}

function buildCell(place: string, value: unknown): string {
  if (typeof value !== "number" || !Number.isFinite(value)) return buildTextCell(place, value, STYLE.text);
  return `<c r="${place}" s="${STYLE.number}"><v>${dropDust(value)}</v></c>`;
}

/** Spreadsheets keep fifteen digits. Further ones are only left over from adding up decimals. */
const dropDust = (value: number): number => (Number.isInteger(value) ? value : Number(value.toPrecision(15)));

function buildTextCell(place: string, value: unknown, style: number): string {
  const text = escapeXml(toText(value).slice(0, LONGEST_TEXT));
  return `<c r="${place}" t="inlineStr" s="${style}"><is><t xml:space="preserve">${text}</t></is></c>`;
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what has to go
const FORBIDDEN = /[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g;
const NEEDS_CARE = new RegExp(`${FORBIDDEN.source}|[&<>"]`);
const ESCAPES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/**
 * Escapes a text and drops the characters that XML doesn't allow. The check comes first, since most of the millions of
 * texts need neither.
 */
export function escapeXml(text: string): string {
  return NEEDS_CARE.test(text) ? text.replace(FORBIDDEN, "").replace(/[&<>"]/g, (found) => ESCAPES[found] ?? "") : text;
}
