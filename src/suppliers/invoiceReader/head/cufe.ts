import type { OcrRow } from "../textPage";
import { findPrintedPlace, textBelow } from "../textRows";
import { wholeWords } from "../wholeWords";
import { capturePatternValue } from "./fieldReading";

const LABEL = wholeWords("CUFE|CUDE");

/** Today's codes have 96 digits, often printed on several rows. Older ones have 40. */
const CODES = [96, 40].map(
  (digits) =>
    new RegExp(String.raw`CU[FD]E\s*[:#-]?\s*((?:[\da-f][\s-]*){${digits - 1}}[\da-f])(?![\p{L}\p{N}_])`, "iu"),
);

const MOST_ROWS = 6;

/**
 * The document's unique code, the surest sign that two files are the same invoice. Only whole words of hexadecimal digits
 * belong to it: of "Fecha" behind the code, three letters would. Half a code would be the sign of another invoice.
 */
export function findCufe(rows: readonly OcrRow[]): string {
  for (const [index, row] of rows.entries()) {
    const label = row.text.match(LABEL);
    if (!label) continue;
    const start = label.index ?? 0;
    const rowsBelow = rows.slice(index + 1, index + MOST_ROWS).filter(({ page }) => page === row.page);
    const place = findPrintedPlace(row, start, row.text.length);
    const texts = [
      rowsBelow.map((below) => below.text),
      // Next to the code, the invoice's amounts may go on.
      rowsBelow.map((below) => textBelow(place, below)),
    ].map((below) => [row.text.slice(start), ...below].join(" "));
    const code = CODES.flatMap((pattern) => texts.map((text) => capturePatternValue(text, pattern))).find(Boolean);
    if (code) return code.replace(/[^\da-f]/gi, "");
  }
  return "";
}
