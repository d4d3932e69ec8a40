import { compareTexts } from "../src/core/rules/text";
import { readRowField } from "./rowFields";

/** Asks for a part of the rows that have certain values. The next part is asked for with `after`. */
export interface Page {
  limit: number;
  /**
   * A field with a time, to get the newest rows first. Without one, rows are ordered by their keys. Documents need an
   * index for it.
   */
  newestBy?: string;
  /** A field with a time, to get the oldest rows first. */
  oldestBy?: string;
  /** The last row of the previous page, with its time. */
  after?: RowPlace;
}

export interface RowPlace {
  key: string;
  time?: string;
}

/** Picks one page of the rows. Rows without a time are left out if the page is ordered by time. */
export function pickPage<Row extends object>(
  table: string,
  rows: readonly [string, Row][],
  { limit, newestBy, oldestBy, after }: Page,
): [string, Row][] {
  const timeField = newestBy ?? oldestBy;
  const direction = newestBy ? -1 : 1;
  const compare = (one: RowPlace, other: RowPlace) =>
    direction * (compareTexts(one.time ?? "", other.time ?? "") || compareTexts(one.key, other.key));
  return rows
    .map((entry) => ({ entry, key: entry[0], time: timeField ? readRowField(table, entry[1], timeField) : "" }))
    .filter((row): row is typeof row & { time: string } => typeof row.time === "string")
    .filter((row) => !after || compare(after, row) < 0)
    .sort(compare)
    .slice(0, limit)
    .map(({ entry }) => entry);
}
