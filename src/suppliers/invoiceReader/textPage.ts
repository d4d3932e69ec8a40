import { toText } from "../../core/rules/text";
import { normalizeConfidence, type TextBounds } from "./draftLine";

/** A piece of text with its position on the page, from a PDF or a photo. */
export interface OcrItem extends TextBounds {
  text: string;
  confidence: number;
  page: number;
  /** The key of the printed line, the same for all its pieces. Empty when the reader doesn't give it. */
  rowKey: string;
}

/** A piece of text as the readers of pages give it. Each names some fields in its own way. */
export interface RawOcrItem extends Partial<OcrItem> {
  str?: string;
  lineKey?: string;
}

export interface OcrPage {
  pageNumber: number;
  items: RawOcrItem[];
  /** Pieces of text belong to one row when their vertical positions differ by no more than this. */
  yTolerance: number;
}

export interface OcrRow {
  page: number;
  /** The vertical middle of the row. */
  y: number;
  /** The pieces of text from left to right. */
  items: OcrItem[];
  text: string;
  bounds: TextBounds | null;
  confidence: number;
}

const USUAL_CONFIDENCE = 0.9;

export function collapseOcrText(value: unknown, maxLength = 500): string {
  return toText(value).replace(/\s+/g, " ").trim().slice(0, maxLength);
}

export function normalizeOcrItem(item: RawOcrItem, page?: number): OcrItem {
  return {
    text: collapseOcrText(item.text ?? item.str),
    x: toCoordinate(item.x),
    y: toCoordinate(item.y),
    width: Math.max(0, toCoordinate(item.width)),
    height: Math.max(0, toCoordinate(item.height)),
    confidence: normalizeConfidence(item.confidence ?? USUAL_CONFIDENCE),
    page: page || item.page || 1,
    rowKey: collapseOcrText(item.rowKey ?? item.lineKey, 160),
  };
}

/** Returns the smallest rectangle around all items. */
export function unionOcrBounds(items: readonly TextBounds[]): TextBounds | null {
  const [first, ...others] = items;
  if (!first) return null;
  let [left, top, right, bottom] = [first.x, first.y, first.x + first.width, first.y + first.height];
  for (const { x, y, width, height } of others) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x + width);
    bottom = Math.max(bottom, y + height);
  }
  return { x: left, y: top, width: right - left, height: bottom - top };
}

export function countMatchingPatterns(text: string, patterns: readonly RegExp[]): number {
  return patterns.filter((pattern) => pattern.test(text)).length;
}

function toCoordinate(value: unknown): number {
  return Number(value) || 0;
}
