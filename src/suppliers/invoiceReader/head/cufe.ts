import type { OcrRow } from "../textPage";
import { findPrintedPlace, textBelow } from "../textRows";
import { wholeWords } from "../wholeWords";
import { capturePatternValue } from "./fieldReading";

const LABEL = wholeWords("CUFE|CUDE");

/** Current codes have 96 digits and are often printed on several rows. Older codes have 40. */
const CODES = [96, 40].map(
  (digits) =>
    new RegExp(String.raw`CU[FD]E\s*[:#-]?\s*((?:[\da-f][\s-]*){${digits - 1}}[\da-f])(?![\p{L}\p{N}_])`, "iu"),
);

const MOST_ROWS = 6;

/**
 * Finds the document's unique code, which best shows whether two files are the same invoice. The code must end where a
 * word ends, since the first letters of a word behind it, such as "Fecha", can be hexadecimal digits too. A part of a
 * code isn't returned, because it could match a different invoice.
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
      // The invoice's amounts may stand beside the code, so this attempt reads only what stands directly below it.
      rowsBelow.map((below) => textBelow(place, below)),
    ].map((below) => [row.text.slice(start), ...below].join(" "));
    const code = CODES.flatMap((pattern) => texts.map((text) => capturePatternValue(text, pattern))).find(Boolean);
    if (code) return code.replace(/[^\da-f]/gi, "");
  }
  return "";
}
