import { compareTexts } from "../src/core/rules/text";
import { readRowField } from "./rowFields";

/** Some of the rows that have certain values: whoever wants more asks again from there. */
export interface Page {
  limit: number;
  /** A field with a time, whose newest come first; without one they come by their keys. Documents need an index for it. */
  newestBy?: string;
  /** The same with the oldest first. */
  oldestBy?: string;
  /** The last row of the page before, with its time. */
  after?: RowPlace;
}

export interface RowPlace {
  key: string;
  time?: string;
}

/** Rows without a time are on no page that is ordered by it. */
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
