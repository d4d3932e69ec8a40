import { readBlobAsBase64 } from "../../core/native/fileContents";
import { startNativeFileOperationGuard, stopNativeFileOperationGuard } from "../../core/native/guards";
import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { Fields } from "../../core/rules/cloudValues";
import { firstText, removeAccents } from "../../core/rules/text";
import { shareRunning } from "../../core/runtime/shareRunning";
import { withTimeout } from "../../core/runtime/timeLimits";
import { getEnvios99GuideNumber } from "../../sales/parcel/envios99Guide";
import { type CopiedImage, copyImage } from "../../ui/images/copyImage";
import type { ImagePayload } from "../../ui/images/imagePayload";
import { buildGuideImageCacheKey, readGuideFile, writeGuideFile } from "../guidePdf/guideFileCache";
import { forgetEnvios99GuidePdfRequest, loadEnvios99GuidePdf } from "../guidePdf/loadGuidePdf";
import type { ShippingStore } from "../quotes/askCarriers";

/** The guide of an order as a picture that can be sent to the buyer. */
export interface GuideImage extends CopiedImage {
  /** True when the picture was copied to the clipboard. */
  copied: boolean;
}

const PNG = "image/png";
const ENCODING_LIMIT_MS = 4_500;
/**
 * The store's next guide waits until this one is prepared. Without a limit, a stalled network would block it for ever.
 */
const PREPARATION_LIMIT_MS = 180_000;
const LONGEST_NAME = 80;

/** Builds a file name from the order's number, with characters that every device accepts. */
export function buildGuideImageFilename(order: Fields): string {
  const name = firstText(order.orderNumber, getEnvios99GuideNumber(order), order.id) || "guia";
  const safeName = removeAccents(name)
    .replace(/[^\w-]+/g, "-")
    .replace(/^-+|-+$/g, "")
    .slice(0, LONGEST_NAME);
  return `guia-99envios-${safeName || "pedido"}.png`;
}

/**
 * Call this directly in the press's handler, since browsers only copy then. They accept the promise of a picture that
 * isn't ready yet.
 */
export async function copyEnvios99GuideImage(store: ShippingStore, order: Fields): Promise<GuideImage> {
  const image = loadEnvios99GuideImage(store, order).then(toPayload);
  const picture = { image, filename: buildGuideImageFilename(order) };
  const copied = await copyImage(picture).catch(() => false);
  await image;
  return { ...picture, copied };
}

async function toPayload(blob: Blob): Promise<ImagePayload> {
  const base64Content = isQuorviNativeAndroid() ? await withTimeout(readBlobAsBase64(blob), ENCODING_LIMIT_MS) : "";
  return { blob, base64Content, mimeType: PNG };
}

/** Returns the guide's picture. It is drawn once for all callers and kept for a week. */
async function loadEnvios99GuideImage(store: ShippingStore, order: Fields): Promise<Blob> {
  const key = buildGuideImageCacheKey(store.activeStoreId, order);
  return key ? loadShared(key, store, order) : renderGuideImage(store, order);
}

const loadShared = shareRunning(async (key: string, store: ShippingStore, order: Fields): Promise<Blob> => {
  const kept = await readGuideFile(key, PNG);
  if (kept) return kept;
  const notice = startNativeFileOperationGuard({ title: "Preparando guía para compartir" }).catch(() => {});
  try {
    const image = await withTimeout(renderGuideImage(store, order), PREPARATION_LIMIT_MS);
    await writeGuideFile(key, PNG, image);
    return image;
  } finally {
    notice.then(stopNativeFileOperationGuard).catch(() => {});
  }
});

/**
 * Draws the guide. The libraries for PDFs have several megabytes, so they are loaded with the first guide, while that
 * is downloaded.
 */
async function renderGuideImage(store: ShippingStore, order: Fields): Promise<Blob> {
  const [guide, { buildGuideLabelPdf, render99EnviosGuidePdfToPng }] = await Promise.all([
    loadEnvios99GuidePdf(store, order),
    import("./guideLabelImage"),
  ]);
  try {
    return await render99EnviosGuidePdfToPng(await buildGuideLabelPdf(order, guide));
  } catch (error) {
    // Otherwise the damaged file would be kept for a week.
    forgetEnvios99GuidePdfRequest(store, order);
    throw error;
  }
}
