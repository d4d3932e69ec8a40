import type { TextBounds } from "./invoiceDraft";

/** A piece of text with its place on the page, from a PDF or a photo. */
export interface OcrItem extends TextBounds {
  text: string;
  confidence: number;
  page: number;
  /** Pieces with the same key stand in one printed line. Empty where nobody knows. */
  rowKey: string;
}

export interface OcrPage {
  pageNumber: number;
  /** As the reader of the page gives them. */
  items: Partial<OcrItem>[];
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
