import { compareTexts } from "../src/core/rules/text";
import { readRowField } from "./rowFields";

/** Some of the rows that have certain values: whoever wants more asks again from there. */
export interface Page {
  limit: number;
  /** A field with a time, whose newest come first; without one they come by their keys. Documents need an index for it. */
  newestBy?: string;
  /** The last row of the page before, with its time. */
  after?: RowPlace;
}

export interface RowPlace {
  key: string;
  time?: string;
}

/** Rows without a time are on no page of the newest. */
export function pickPage<Row extends object>(
  table: string,
  rows: readonly [string, Row][],
  { limit, newestBy, after }: Page,
): [string, Row][] {
  const compare = (one: RowPlace, other: RowPlace) =>
    newestBy
      ? compareTexts(other.time ?? "", one.time ?? "") || compareTexts(other.key, one.key)
      : compareTexts(one.key, other.key);
  return rows
    .map((entry) => ({ entry, key: entry[0], time: newestBy ? readRowField(table, entry[1], newestBy) : "" }))
    .filter((row): row is typeof row & { time: string } => typeof row.time === "string")
    .filter((row) => !after || compare(after, row) < 0)
    .sort(compare)
    .slice(0, limit)
    .map(({ entry }) => entry);
}
