import { collapseOcrText, type OcrRow } from "../textPage";

/** A value from the invoice's head, and the row where it was found. The row is null when nothing was found. */
export interface RowReading<Value> {
  value: Value;
  row: OcrRow | null;
}

/** A possible value, and a score for how likely it is the right one. */
export interface ScoredReading {
  value: string;
  row: OcrRow;
  score: number;
}

/**
 * Sorts the readings by score, best first. Of two equal ones, the one that stands higher in the document comes first.
 */
export function rankReadings<Reading extends ScoredReading>(readings: readonly Reading[]): Reading[] {
  return readings.toSorted(
    (one, other) => other.score - one.score || one.row.page - other.row.page || one.row.y - other.row.y,
  );
}

/** Returns what the pattern's first group finds, as one line. */
export function capturePatternValue(text: string, pattern: RegExp, maxLength = 180): string {
  return collapseOcrText(collapseOcrText(text, 2_000).match(pattern)?.[1], maxLength);
}
