/*
 * Brings the results of two text engines into the shapes that the invoice reader works with, and
 * bundles the native scanner's functions into one object that can be passed around. Tesseract's
 * nested blocks become a flat list of words. A scanned page becomes placed items, or evenly spaced
 * rows if it has no usable blocks. Row keys carry the engine's own grouping into lines along with
 * the flat items.
 */
import type { OcrEngineResult, OcrWord } from "../../core/documents/ocrEngine";
import {
  cancelNativeInvoiceScan,
  cleanupExpiredNativeInvoiceScans,
  cleanupNativeInvoiceScan,
  getNativeInvoiceScannerCapabilities,
  type InvoiceScanResult,
  scanNativeInvoiceDocument,
  subscribeNativeInvoiceScanProgress,
} from "../../core/native/invoiceScanner";
import { invoiceReaderLimits } from "./limits";
import type { OcrPage, RawOcrItem } from "./textPage";

export { ocrEngineFiles as invoiceOcrAssets } from "../../core/documents/ocrEngine";

/** The scanner of the Android application. */
export const nativeInvoiceScannerAdapter = Object.freeze({
  getCapabilities: getNativeInvoiceScannerCapabilities,
  scan: scanNativeInvoiceDocument,
  subscribeProgress: subscribeNativeInvoiceScanProgress,
  cancel: cancelNativeInvoiceScan,
  cleanup: cleanupNativeInvoiceScan,
  cleanupExpired: cleanupExpiredNativeInvoiceScans,
});

/** Lists the recognised words. Each has the key of its printed line, if the engine gave the lines. */
export function flattenTesseractWords({ blocks, words }: OcrEngineResult): (OcrWord & { rowKey?: string })[] {
  // The key joins the positions of block, paragraph and line, so words share one only if they
  // stand in the same line: "tesseract-1-0-1" is the second line of the second block's first
  // paragraph.
  const placed = (blocks ?? []).flatMap(({ paragraphs }, block) =>
    paragraphs.flatMap(({ lines }, paragraph) =>
      lines.flatMap((line, index) =>
        line.words.map((word) => ({ ...word, rowKey: `tesseract-${block}-${paragraph}-${index}` })),
      ),
    ),
  );
  return placed.length > 0 ? placed : (words ?? []);
}

type ScannedPage = InvoiceScanResult["pages"][number];
type ScannedLine = NonNullable<NonNullable<ScannedPage["blocks"]>[number]["lines"]>[number];

/**
 * Made-up measures for rows without positions. A distance of 24 keeps them well beyond the page's
 * yTolerance of 8.
 */
const PLAIN_ROW = { distance: 24, height: 18 };

export function nativeScanToOcrPages({ pages }: Pick<InvoiceScanResult, "pages">): OcrPage[] {
  // Pages beyond the limit are left out without an error. Page numbers start at 1.
  return pages.slice(0, invoiceReaderLimits.maxPages).map((page, index) => {
    const items = listPlacedItems(page);
    // The page's plain text is used only if no placed item is left, so the same words aren't
    // listed twice.
    return { pageNumber: index + 1, items: items.length > 0 ? items : listPlainRows(page), yTolerance: 8 };
  });
}

function listPlacedItems({ blocks, confidence }: ScannedPage): RawOcrItem[] {
  const items = (blocks ?? []).flatMap(({ lines }, block) =>
    (lines ?? []).flatMap((line, index) => {
      // Unique within one page only, since the page isn't part of the key.
      const rowKey = `mlkit-${block}-${index}`;
      const { elements } = line;
      // A line without elements becomes a single item and falls back on the page's confidence,
      // while elements fall back on their line's.
      if (!elements?.length) return [toItem(line, rowKey, confidence)];
      return elements.map((element) => toItem(element, rowKey, line.confidence));
    }),
  );
  // Texts that are missing, or empty after trimming, end here.
  return items.filter(({ text }) => text);
}

function toItem({ text, confidence, box }: ScannedLine, rowKey: string, usualConfidence?: number): RawOcrItem {
  // Boxes come with edges or with a size. Edges 10 and 50 give a width of 40, a stated width goes
  // first, and a box with neither gets 0 because right falls back on left.
  const { left = 0, top = 0, right = left, bottom = top } = box ?? {};
  return {
    text: text?.trim(),
    x: left,
    y: top,
    width: box?.width ?? right - left,
    height: box?.height ?? bottom - top,
    confidence: confidence ?? usualConfidence,
    rowKey,
  };
}

/** Lists the lines of a page whose words have no positions. They keep their order. */
export function listPlainRows({ text = "", confidence = 0 }: Pick<ScannedPage, "text" | "confidence">): RawOcrItem[] {
  const rows = text.split("\n").map((row) => row.trim());
  // Blank rows go before the index is taken, so they leave no gap: the second remaining row is at
  // 24.
  return rows.filter(Boolean).map((row, index) => ({
    text: row,
    x: 0,
    y: PLAIN_ROW.distance * index,
    width: 0,
    height: PLAIN_ROW.height,
    confidence,
  }));
}
