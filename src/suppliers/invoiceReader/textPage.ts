import { toText } from "../../core/rules/text";
import { normalizeConfidence, type TextBounds } from "./draftLine";

/** A piece of text with its place on the page, from a PDF or a photo. */
export interface OcrItem extends TextBounds {
  text: string;
  confidence: number;
  page: number;
  /** Pieces with the same key stand in one printed line. Empty where nobody knows. */
  rowKey: string;
}

/** As the readers of pages give it; each names some things in its own way. */
export interface RawOcrItem extends Partial<OcrItem> {
  str?: string;
  lineKey?: string;
}

export interface OcrPage {
  pageNumber: number;
  items: RawOcrItem[];
  /** Pieces whose heights differ by no more stand in one row. */
  yTolerance: number;
}

export interface OcrRow {
  page: number;
  /** Its middle. */
  y: number;
  /** From left to right. */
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

/** The box around them all. */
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
