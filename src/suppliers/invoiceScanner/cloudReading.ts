import { toLowerText, toText } from "../../core/rules/text";
import { buildInvoiceDraftFromPages } from "../invoiceReader/draftFromPages";
import { normalizeConfidence, type TextBounds, toNullableNumber } from "../invoiceReader/draftLine";
import { scoreInvoiceDraft } from "../invoiceReader/draftScore";
import { type InvoiceDraft, returnCreditedGoods } from "../invoiceReader/invoiceDraft";
import type { OcrPage, RawOcrItem } from "../invoiceReader/textPage";

/** The text that the cloud recognised in a picture. */
export interface CloudOcrReply {
  words?: readonly CloudOcrWord[];
  text?: string;
  pageCount?: number;
}

interface CloudOcrWord {
  text?: string;
  /** The corners of the word, as fractions of the page. */
  vertices?: readonly { x?: number; y?: number }[];
  confidence?: number;
}

/** A photo that the device has read with at least this confidence isn't sent to the cloud. */
const cloudOcrConfidenceThreshold = 0.75;
const cloudOcrImageTypes = ["image/jpeg", "image/png", "image/webp"];
const CLOUD_SOURCE = "cloud-vision";

export function shouldOfferCloudOcr(draft: InvoiceDraft, threshold = cloudOcrConfidenceThreshold): boolean {
  const { originalFile, confidence, source } = draft;
  return (
    originalFile !== null &&
    cloudOcrImageTypes.includes(toLowerText(originalFile.type).trim()) &&
    normalizeConfidence(confidence) < normalizeConfidence(threshold) &&
    source.kind !== CLOUD_SOURCE
  );
}

/**
 * Builds a draft from the cloud's reading of the same picture. It keeps the first reading's fingerprint, even if the
 * cloud finds another number on the invoice.
 */
export async function buildCloudOcrDraft(reply: CloudOcrReply, localDraft: InvoiceDraft): Promise<InvoiceDraft> {
  const { originalFile, source, direction, fingerprint } = localDraft;
  if (!originalFile) throw new Error("invoice-scanner-cloud-original-required");
  const draft = await buildInvoiceDraftFromPages({
    pages: cloudOcrResponseToPages(reply),
    fileName: source.fileName || originalFile.name || "factura",
    mimeType: source.mimeType || originalFile.type,
    sourceKind: CLOUD_SOURCE,
    textMode: "ocr",
    direction,
    // The fingerprint is replaced below. Without any text, computing it would fail unless there are bytes.
    sourceBytes: new Uint8Array(),
    originalFile,
  });
  const warning = "Cloud Vision mejoro la lectura, pero todos los datos siguen requiriendo revision humana.";
  return returnCreditedGoods({
    ...draft,
    source: { ...draft.source, pageCount: Math.max(1, toNullableNumber(reply.pageCount) ?? 1) },
    fingerprint,
    warnings: [...new Set([...draft.warnings, warning])],
  });
}

export function preferCloudDraft(localDraft: InvoiceDraft, cloudDraft: InvoiceDraft): boolean {
  return scoreInvoiceDraft(cloudDraft) > scoreInvoiceDraft(localDraft);
}

/** The width and the height of a page in the units of its text positions. */
const PAGE_SIZE = 1_000;

export function cloudOcrResponseToPages({ words, text }: CloudOcrReply): OcrPage[] {
  const placed = (words ?? []).flatMap((word): RawOcrItem[] => {
    const bounds = cloudVerticesToBounds(word);
    const written = toText(word.text).trim();
    return bounds && written ? [{ text: written, ...bounds, confidence: normalizeConfidence(word.confidence) }] : [];
  });
  return [{ pageNumber: 1, yTolerance: 7, items: placed.length > 0 ? placed : textToOcrItems(text) }];
}

export function cloudVerticesToBounds({ vertices }: Pick<CloudOcrWord, "vertices">): TextBounds | null {
  if (!vertices?.length) return null;
  const measure = (readings: readonly unknown[]) => {
    const places = readings.map((place) => Math.min(1, Math.max(0, Number(place) || 0)) * PAGE_SIZE);
    const start = Math.min(...places);
    return { start, size: Math.max(1, Math.max(...places) - start) };
  };
  const across = measure(vertices.map(({ x }) => x));
  const down = measure(vertices.map(({ y }) => y));
  return { x: across.start, y: down.start, width: across.size, height: down.size };
}

const MOST_TEXT_LINES = 2_000;

/** Makes a row of each line of text, for replies without positions. */
function textToOcrItems(text: unknown): RawOcrItem[] {
  const lines = toText(text)
    .split(/\r?\n/)
    .map((line) => line.trim())
    .filter(Boolean);
  return lines.slice(0, MOST_TEXT_LINES).map((line, index) => ({
    text: line,
    x: 0,
    y: 24 * index,
    width: Math.min(980, Math.max(20, 8 * line.length)),
    height: 18,
    confidence: 0.5,
  }));
}
