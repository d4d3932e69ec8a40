import { drawWatermarkLayer } from "./drawWatermarkLayer";
import {
  createLogoLoader,
  decodeWatermarkImage,
  fetchWatermarkSourceBlob,
  type LoadWatermarkLogo,
} from "./watermarkPictures";
import { getVisibleWatermarkLayers, needsWatermarkOverlay } from "./watermarkPlacement";

interface MarkedPhoto {
  /** The photo's address. Not needed if `sourceBlob` is given. */
  source?: string;
  sourceBlob?: Blob;
  /** A store's record, or only the watermark's settings. */
  watermarkSettings: unknown;
  /** The file type of the result. If missing, the photo's own type is kept. */
  outputType?: string;
  quality?: number;
  /** The loader of logos, shared by all photos that are marked together. */
  loadLogo?: LoadWatermarkLogo;
}

const OUTPUT_TYPES = ["image/jpeg", "image/png", "image/webp"];

/** Returns the photo with the store's watermark drawn into it, or unchanged if the store has none. */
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
  // The canvases are emptied at once, because phones give pages little room for them and are slow to free it by
  // themselves.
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
 * Some browsers can't write WebP, and return a PNG instead, in which a photo is ten times as heavy. So only photos with
 * transparent parts stay a PNG.
 */
async function encodeWatermarkCanvas(pen: CanvasRenderingContext2D, type: string, quality: number): Promise<Blob> {
  const write = (wanted: string) => new Promise<Blob | null>((resolve) => pen.canvas.toBlob(resolve, wanted, quality));
  let picture = await write(type);
  if (picture?.type !== type && isOpaque(pen)) {
    // Without a white ground, even the smallest hole would turn black.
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
