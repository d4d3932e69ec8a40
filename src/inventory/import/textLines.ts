import type { PdfTextPiece } from "../../core/documents/pdfTextPiece";
import { ADDON_WORD, APOSTROPHES, isPriceLine, OWN_PRICE } from "./catalogPrice";
import { collapseText } from "./importText";

const LONGEST_LINE = 500;
/** How far apart vertically two pieces of the same row can be, such as a name and its price in other letters. */
const ROW_SLACK = 3.5;

interface TextRow {
  y: number;
  pieces: { x: number; text: string }[];
}

/** Returns the lines of a PDF page, from top to bottom. */
export function groupPdfTextRows(pieces: readonly Pick<PdfTextPiece, "str" | "transform">[]): string[] {
  const rows: TextRow[] = [];
  for (const { str, transform } of pieces) {
    const text = collapseText(str, LONGEST_LINE);
    if (!text) continue;
    const [x = 0, y = 0] = transform.slice(4);
    let row = rows.find((known) => Math.abs(known.y - y) <= ROW_SLACK);
    if (!row) {
      row = { y, pieces: [] };
      rows.push(row);
    }
    row.pieces.push({ x, text });
  }
  rows.sort((one, other) => other.y - one.y);
  return rows.map((row) => {
    const ordered = row.pieces.sort((one, other) => one.x - other.x);
    return ordered.map(({ text }) => text).join(" ");
  });
}

/** The dots that lead from a name to its price on menus. Only three dots may be an ellipsis. */
const LEADERS = /(?:\s?[.…·_]){4,}\s?/g;
const prepareLine = (line: string) =>
  collapseText(collapseText(line, LONGEST_LINE).replace(LEADERS, " … ")).replace(/^… | …$/g, "");

/**
 * Splits the lines of a PDF page at their prices. An amount without a currency may be anything there: a year, a page
 * number or a telephone number.
 */
export function splitPriceLines(lines: readonly string[]): string[] {
  return lines.map(prepareLine).flatMap((line) => (isPriceLine(line) ? splitOcrLines([line]) : (line && [line]) || []));
}

/**
 * Splits the lines of all pages at their prices. Many menus write a currency only for the delivery. Then the amounts at
 * the ends of their lines are the prices.
 */
export function separatePrices<Page extends { lines: readonly string[] }>(pages: readonly Page[]): Page[] {
  const lines = pages.flatMap((page) => page.lines);
  const priced = lines.filter(isPriceLine).length;
  const bare = splitOcrLines(lines.filter((line) => !CURRENCY.test(line))).filter(isPriceLine).length;
  const separate = bare > 2 * priced ? splitOcrLines : splitPriceLines;
  return pages.map((page) => ({ ...page, lines: separate(page.lines) }));
}

const CURRENCY = /[$€]|\b(?:COP|USD|EUR)\b/i;
const PRICES = new RegExp(`(${OWN_PRICE})`, "i");
const BARE_AMOUNT = String.raw`(\d{1,3}(?:[.,\s${APOSTROPHES}]\d{3})+|\d{4,7})$`;
const NAME_AND_AMOUNT = new RegExp(String.raw`^(.{1,219}?[^\s+$€])\s+${BARE_AMOUNT}`);
const ONLY_AMOUNT = new RegExp(`^${BARE_AMOUNT}`);
const UNMARKED_AMOUNT = new RegExp(String.raw`(?<![\s$€])\s+${BARE_AMOUNT}`);
/** An add-on isn't a dish of its own, so its price stays in the same line. */
const EXTRA = new RegExp(`^${ADDON_WORD}`, "i");
/**
 * The price of a small size before that of a large one, as in "Jugo 6.000 / 8.000". A number without a thousands mark
 * may be a size.
 */
const SMALLER_ONE = /^((?:.*\s)?\d{1,3}[.,]\d{3})(?:\s*[/…-])?$/;
/** A telephone number. Menus often end with one, and "300 123 4567" looks like an amount of 4567. */
const TELEPHONE = /(?<!\d)(?:3\d\d|60\d)\)?[\s.-]*\d{3}[\s.-]*\d{4}$/;

/**
 * Returns the lines of a photographed menu, with each price on a line of its own below what it belongs to. Many menus
 * have no currency signs, so an amount at the end of a line gets one.
 */
export function splitOcrLines(lines: readonly string[]): string[] {
  return lines.map(prepareLine).filter(Boolean).flatMap(splitLine);
}

function splitLine(line: string): string[] {
  if (EXTRA.test(line)) return [line.replace(UNMARKED_AMOUNT, " $$ $1")];
  // Every second part is a price. A line that begins with a price isn't split, because the text after it may belong to
  // that price or to the next one.
  const parts = line.split(PRICES);
  if (parts.length > 1 && parts[0]) return parts.map(dropDots).filter((part) => /[\p{L}\d]/u.test(part));
  if (TELEPHONE.test(line)) return [line];
  const [, name, amount] = NAME_AND_AMOUNT.exec(line) ?? [];
  const [, smallerOne] = SMALLER_ONE.exec(name ?? "") ?? [];
  if (smallerOne) return [...splitLine(smallerOne), `$ ${amount}`];
  if (name) return [dropDots(name), `$ ${amount}`];
  return ONLY_AMOUNT.test(line) ? [`$ ${line}`] : [line];
}

/** Removes the dots before a price, together with letters that the engine has read in their place. */
const dropDots = (text: string) => text.trim().replace(/[.…·_]{2,}$|\s[.…·_]+(?:\s.*)?$/, "");
