import { toText } from "../../core/rules/text";

/** By the names of its columns. */
export type SheetRow = Record<string, unknown>;

const MAX_COLUMNS = 16_384;
/** Besides the row with the names. */
const MAX_ROWS = 1_048_575;
const LONGEST_TEXT = 32_767;
const EMPTY_SHEET_COLUMN = "Estado";

const STYLE = { text: 0, header: 1, number: 2 };

/** The inside of a sheet: a line with the columns' names that stays in sight, and a filter over them. */
export function buildWorksheet(rows: readonly SheetRow[]): string {
  const columns = listColumns(rows);
  if (columns.length > MAX_COLUMNS || rows.length > MAX_ROWS) throw new Error("finance-workbook-sheet-limit");
  const letters = columns.map((_, index) => getColumnLetters(index));
  const range = `A1:${letters.at(-1)}${rows.length + 1}`;
  const writeRow = (values: readonly unknown[], index: number) => {
    const number = index + 1;
    const cells = values.map((value, column) => buildCell(`${letters[column]}${number}`, value, index === 0));
    return `<row r="${number}">${cells.join("")}</row>`;
  };
  const lines = rows.map((row, index) =>
    writeRow(
      columns.map((column) => row[column]),
      index + 1,
    ),
  );
  return [
    `<dimension ref="${range}"/>`,
    '<sheetViews><sheetView workbookViewId="0">',
    '<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/></sheetView></sheetViews>',
    `<cols>${columns.map(buildColumn).join("")}</cols>`,
    `<sheetData>${writeRow(columns, 0)}${lines.join("")}</sheetData>`,
    `<autoFilter ref="${range}"/>`,
  ].join("");
}

/** All names that any row has, as they first appear. */
function listColumns(rows: readonly SheetRow[]): string[] {
  const names = new Set<string>();
  for (const row of rows) for (const name of Object.keys(row)) names.add(name);
  return names.size ? [...names] : [EMPTY_SHEET_COLUMN];
}

/** A to Z, AA to ZZ, AAA … */
function getColumnLetters(index: number): string {
  const rest = Math.floor(index / 26);
  return (rest > 0 ? getColumnLetters(rest - 1) : "") + String.fromCharCode(65 + (index % 26));
}

function buildColumn(name: string, index: number): string {
  const width = Math.min(45, Math.max(18, name.length + 2));
  return `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`;
}

function buildCell(place: string, value: unknown, isHeader: boolean): string {
  if (typeof value === "number" && Number.isFinite(value))
    return `<c r="${place}" s="${STYLE.number}"><v>${value}</v></c>`;
  const style = isHeader ? STYLE.header : STYLE.text;
  const text = escapeXml(toText(value).slice(0, LONGEST_TEXT));
  return `<c r="${place}" t="inlineStr" s="${style}"><is><t xml:space="preserve">${text}</t></is></c>`;
}

const ESCAPES: Record<string, string> = { "&": "&amp;", "<": "&lt;", ">": "&gt;", '"': "&quot;" };

/** Without the characters that no XML may hold. */
export function escapeXml(text: string): string {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what has to go.
  const allowed = text.replace(/[\u0000-\u0008\u000b\u000c\u000e-\u001f\ufffe\uffff]/g, "");
  return allowed.replace(/[&<>"]/g, (character) => ESCAPES[character] ?? "");
}
