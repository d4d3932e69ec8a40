import type { TextBounds } from "./draftLine";
import {
  collapseOcrText,
  normalizeOcrItem,
  type OcrItem,
  type OcrRow,
  type RawOcrItem,
  unionOcrBounds,
} from "./textPage";

/** The longest text of a row. No printed row comes near it. */
const LONGEST_ROW = 2_000;

/** How far the vertical positions in one row may differ, as a fraction of the letters' height. */
const SLACK_PER_HEIGHT = 0.4;

const SIDEWAYS_SLACK = 20;

interface GroupingOptions {
  yTolerance?: number;
  pageNumber?: number;
  /** True to keep the lines that the recognition engine found. */
  respectRowKeys?: boolean;
}

interface GrowingRow {
  items: OcrItem[];
  centre: number;
}

/** Groups the texts of one page into rows, from top to bottom. */
export function groupTextItemsIntoRows(
  items: readonly RawOcrItem[],
  { yTolerance = 5, pageNumber = 1, respectRowKeys = true }: GroupingOptions = {},
): OcrRow[] {
  const keyed = new Map<string, GrowingRow>();
  const loose: GrowingRow[] = [];

  const findRow = (item: OcrItem): GrowingRow => {
    const key = respectRowKeys ? item.rowKey : "";
    const centre = getCentreY(item);
    const reach = Math.max(yTolerance, SLACK_PER_HEIGHT * item.height);
    const known = key ? keyed.get(key) : loose.find((row) => Math.abs(row.centre - centre) <= reach);
    if (known) return known;
    const row: GrowingRow = { items: [], centre };
    if (key) keyed.set(key, row);
    else loose.push(row);
    return row;
  };

  for (const raw of items) {
    const item = normalizeOcrItem(raw, pageNumber);
    if (!item.text) continue;
    const row = findRow(item);
    row.items.push(item);
    row.centre += (getCentreY(item) - row.centre) / row.items.length;
  }
  return [...keyed.values(), ...loose].sort((one, other) => one.centre - other.centre).map(toOcrRow);
}

/** Joins several rows into one, such as the header of a table that is printed on two. */
export function mergeOcrRows(rows: readonly [OcrRow, ...OcrRow[]]): OcrRow {
  const items = rows.flatMap((row) => row.items);
  return {
    page: rows[0].page,
    y: average(rows.map((row) => row.y)),
    items,
    text: collapseOcrText(rows.map((row) => row.text).join(" "), LONGEST_ROW),
    bounds: unionOcrBounds(items),
    confidence: average(items.map((item) => item.confidence)),
  };
}

/** Returns the text between two horizontal positions of a row, from left to right. */
export function textInColumn(row: OcrRow, start: number, end: number): string {
  const inside = row.items.filter((item) => getCentreX(item) >= start && getCentreX(item) < end);
  return collapseOcrText(inside.map((item) => item.text).join(" "));
}

/** Returns the rectangle around the pieces of text that contain these characters of the row. */
export function findPrintedPlace(row: OcrRow, start: number, end: number): TextBounds | null {
  const pieces: OcrItem[] = [];
  let from = 0;
  for (const item of row.items) {
    const to = from + item.text.length;
    if (from < end && to > start) pieces.push(item);
    from = to + 1;
  }
  return unionOcrBounds(pieces) ?? row.bounds;
}

/**
 * Returns the text of a row that stands below the given place in a row above it. Returns the whole text when the place
 * isn't known.
 */
export function textBelow(place: TextBounds | null, row: OcrRow): string {
  return place ? textInColumn(row, place.x - SIDEWAYS_SLACK, place.x + place.width + SIDEWAYS_SLACK) : row.text;
}

function getCentreX(item: OcrItem): number {
  return item.x + item.width / 2;
}

/** Returns 0 for an empty list. */
export function average(values: readonly number[]): number {
  return values.length > 0 ? values.reduce((sum, value) => sum + value, 0) / values.length : 0;
}

function getCentreY(item: OcrItem): number {
  return item.y + item.height / 2;
}

function toOcrRow({ items, centre }: GrowingRow): OcrRow {
  const ordered = items.toSorted((one, other) => one.x - other.x);
  return {
    page: ordered[0]?.page ?? 1,
    y: centre,
    items: ordered,
    text: collapseOcrText(ordered.map((item) => item.text).join(" "), LONGEST_ROW),
    bounds: unionOcrBounds(ordered),
    confidence: average(ordered.map((item) => item.confidence)),
  };
}
