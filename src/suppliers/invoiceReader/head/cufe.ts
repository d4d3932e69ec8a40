import type { OcrRow } from "../textPage";
import { wholeWords } from "../wholeWords";
import { capturePatternValue } from "./fieldReading";

const LABEL = wholeWords("CUFE|CUDE");

/** Today's codes have 96 digits, often printed on several rows. Older ones have fewer and stand in one word. */
const CODES = [String.raw`(?:[\da-f][\s-]*){95}[\da-f]`, String.raw`[\da-f]{32,95}`].map(
  (digits) => new RegExp(String.raw`CU[FD]E\s*[:#-]?\s*(${digits})(?![\p{L}\p{N}_])`, "iu"),
);

const MOST_ROWS = 4;

/**
 * The document's unique code, the surest sign that two files are the same invoice. Only whole words of hexadecimal digits
 * belong to it: of "Fecha" behind the code, three letters would.
 */
export function findCufe(rows: readonly OcrRow[]): string {
  for (const [index, row] of rows.entries()) {
    const label = row.text.match(LABEL);
    if (!label) continue;
    const rowsBelow = rows.slice(index + 1, index + MOST_ROWS).filter(({ page }) => page === row.page);
    const text = [row.text.slice(label.index), ...rowsBelow.map((below) => below.text)].join(" ");
    const code = CODES.map((pattern) => capturePatternValue(text, pattern, text.length)).find(Boolean);
    if (code) return code.replace(/[^\da-f]/gi, "");
  }
  return "";
}
