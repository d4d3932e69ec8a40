import { drawWatermarkLayer } from "./drawWatermarkLayer";
import {
  createLogoLoader,
  decodeWatermarkImage,
  fetchWatermarkSourceBlob,
  type LoadWatermarkLogo,
} from "./watermarkPictures";
import { getVisibleWatermarkLayers, needsWatermarkOverlay } from "./watermarkPlacement";

interface MarkedPhoto {
  /** Where the photo is, unless it is at hand. */
  source?: string;
  sourceBlob?: Blob;
  /** A store's record, or its settings alone. */
  watermarkSettings: unknown;
  /** The photo's own without it. */
  outputType?: string;
  quality?: number;
  /** The same for all photos that are marked together. */
  loadLogo?: LoadWatermarkLogo;
}

const OUTPUT_TYPES = ["image/jpeg", "image/png", "image/webp"];

/** The photo with the store's mark in its pixels, or as it is where the store has none. */
export async function renderWatermarkedImage(photo: MarkedPhoto): Promise<Blob> {
  const { source = "", watermarkSettings, quality = 0.92, loadLogo = createLogoLoader() } = photo;
  const sourceBlob = photo.sourceBlob ?? (await fetchWatermarkSourceBlob(source));
  if (!needsWatermarkOverlay(watermarkSettings)) return sourceBlob;
  const image = await decodeWatermarkImage(sourceBlob);
  const picture = createPen(image);
  picture.drawImage(image, 0, 0);
  image.close();
  const overlay = createPen(picture.canvas);
  for (const layer of getVisibleWatermarkLayers(watermarkSettings)) {
    overlay.clearRect(0, 0, overlay.canvas.width, overlay.canvas.height);
    await drawWatermarkLayer(overlay, layer, loadLogo);
    picture.globalAlpha = layer.opacity;
    picture.drawImage(overlay.canvas, 0, 0);
  }
  const marked = await encodeWatermarkCanvas(
    picture,
    normalizeOutputType(photo.outputType || sourceBlob.type),
    quality,
  );
  // Phones give pages little room for canvases, and wait long before they take it back by themselves.
  for (const { canvas } of [picture, overlay]) canvas.width = 0;
  return marked;
}

function normalizeOutputType(asked: string): string {
  const type = (asked.split(";")[0] ?? "").trim().toLowerCase();
  return OUTPUT_TYPES.includes(type) ? type : "image/jpeg";
}

function createPen({ width, height }: { width: number; height: number }): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("catalog-watermark-context-missing");
  return pen;
}

/**
 * Some browsers can't write WebP, and give a PNG in its place. A photo is ten times as heavy in it: only what is transparent
 * somewhere stays one.
 */
async function encodeWatermarkCanvas(pen: CanvasRenderingContext2D, type: string, quality: number): Promise<Blob> {
  const write = (wanted: string) => new Promise<Blob | null>((resolve) => pen.canvas.toBlob(resolve, wanted, quality));
  let picture = await write(type);
  if (picture?.type !== type && isOpaque(pen)) {
    // The smallest hole would turn black.
    Object.assign(pen, { globalAlpha: 1, globalCompositeOperation: "destination-over", fillStyle: "white" });
    pen.fillRect(0, 0, pen.canvas.width, pen.canvas.height);
    picture = await write("image/jpeg");
  }
  picture ??= await write("image/png");
  if (!picture) throw new Error("catalog-watermark-canvas-empty");
  return picture;
}

const SAMPLE_SIDE = 64;

function isOpaque({ canvas }: CanvasRenderingContext2D): boolean {
  const sample = createPen({ width: SAMPLE_SIDE, height: SAMPLE_SIDE });
  sample.drawImage(canvas, 0, 0, SAMPLE_SIDE, SAMPLE_SIDE);
  const { data } = sample.getImageData(0, 0, SAMPLE_SIDE, SAMPLE_SIDE);
  return data.every((value, place) => place % 4 !== 3 || value === 255);
}
