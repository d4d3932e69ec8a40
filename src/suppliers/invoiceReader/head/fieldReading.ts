import { collapseOcrText, type OcrRow } from "../textPage";

/** A fact of the invoice's head, and the row that says so: none where nothing was found. */
export interface RowReading<Value> {
  value: Value;
  row: OcrRow | null;
}

/** What may be the fact, and how much speaks for it. */
export interface ScoredReading {
  value: string;
  row: OcrRow;
  score: number;
}

/** The best first. Of two equal ones, the one that stands higher in the document. */
export function rankReadings<Reading extends ScoredReading>(readings: readonly Reading[]): Reading[] {
  return readings.toSorted(
    (one, other) => other.score - one.score || one.row.page - other.row.page || one.row.y - other.row.y,
  );
}

/** What the pattern's first group finds, as one line. */
export function capturePatternValue(text: string, pattern: RegExp, maxLength = 180): string {
  return collapseOcrText(collapseOcrText(text, 2_000).match(pattern)?.[1], maxLength);
}
