import type { PDFPageProxy } from "pdfjs-dist";
import { askPdfReader, type PdfReader } from "../../core/documents/pdfPages";
import { withTimeout } from "../../core/runtime/timeLimits";
import { encodeWithin } from "../media/compressPhoto";
import { readBlobAsDataUrl } from "./hostedSiteImage";

/** A picture as the PDF reader unpacks it: as the browser's own `ImageBitmap`, or as bytes on older phones. */
interface PdfImage {
  width?: number;
  height?: number;
  bitmap?: ImageBitmap;
  data?: Uint8ClampedArray | Uint8Array;
}

const MOST_PAGE_IMAGES = 20;
const IMAGE_LIMIT_MS = 2_500;
const SMALLEST_SIDE = 96;
const LONGEST_SIDE = 1_600;

/** Returns the pictures that are drawn on a page, small enough to keep many. Those that can't be read are left out. */
export async function extractPdfPageImages(
  { PICTURE_DRAWN }: Pick<PdfReader, "PICTURE_DRAWN">,
  page: PDFPageProxy,
): Promise<string[]> {
  const { fnArray, argsArray } = await askPdfReader(page.getOperatorList());
  const drawn = argsArray.filter((_, index) => fnArray[index] === PICTURE_DRAWN);
  const ids = new Set(drawn.map(([id]) => String(id)));
  const images = new Set<string>();
  for (const id of [...ids].slice(0, MOST_PAGE_IMAGES)) {
    const image = await readImage(page, id).catch(() => "");
    if (image) images.add(image);
  }
  return [...images];
}

async function readImage(page: PDFPageProxy, id: string): Promise<string> {
  // A picture that appears on several pages belongs to the document.
  const objects = id.startsWith("g_") ? page.commonObjs : page.objs;
  const unpacked = new Promise<PdfImage | null>((resolve) => objects.get(id, resolve));
  return pdfImageToDataUrl(await withTimeout(unpacked, IMAGE_LIMIT_MS, "pdf-image-timeout"));
}

/** Returns an empty text for a picture that is too small to be a product's photo. */
async function pdfImageToDataUrl(image: PdfImage | null): Promise<string> {
  const { width = 0, height = 0, bitmap, data } = image ?? {};
  if (!(Math.min(width, height) >= SMALLEST_SIDE)) return "";
  if (bitmap) return canvasToWebpDataUrl(bitmap);
  if (data?.length !== 4 * width * height) return "";
  return canvasToWebpDataUrl(await createImageBitmap(new ImageData(new Uint8ClampedArray(data), width, height)));
}

/**
 * Some browsers can't write WebP. They write a JPEG instead, since a photo saved as a PNG would weigh ten times as
 * much.
 */
export async function canvasToWebpDataUrl(picture: HTMLCanvasElement | ImageBitmap, quality = 0.86): Promise<string> {
  const types = ["image/webp", "image/jpeg"];
  const limits = { sides: [LONGEST_SIDE], qualities: [quality], types, maxBytes: Number.POSITIVE_INFINITY };
  const encoded = await encodeWithin(picture, limits);
  return encoded ? readBlobAsDataUrl(encoded.picture) : "";
}
