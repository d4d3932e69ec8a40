/*
 * Paints a store's visible watermark layers over a photo and encodes the result as a new blob. The
 * photo is read within a size limit and drawn first, then the layers follow in list order, so a
 * later one covers an earlier one. Without a visible mark, the original blob itself is returned.
 */
import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { drawWatermarkLayer } from "./drawWatermarkLayer";
import { getVisibleWatermarkLayers, needsWatermarkOverlay } from "./watermarkPlacement";

interface MarkedPhoto {
  sourceBlob: Blob;
  /** A store's record, or its settings alone. */
  watermarkSettings: unknown;
  /** The photo's own without it. */
  outputType?: string;
  quality?: number;
}

const MAX_SIDE_PX = 4_096;
const OUTPUT_TYPES = ["image/jpeg", "image/png", "image/webp"];

/** The photo with the store's mark in its pixels, or as it is where the store has none. */
export async function renderWatermarkedImage(photo: MarkedPhoto): Promise<Blob> {
  const { sourceBlob, watermarkSettings, outputType = sourceBlob.type, quality = 0.92 } = photo;
  if (!needsWatermarkOverlay(watermarkSettings)) return sourceBlob;
  const image = await readScaledPhoto(sourceBlob, MAX_SIDE_PX);
  const picture = createPen(image);
  picture.drawImage(image, 0, 0);
  image.close();
  for (const layer of getVisibleWatermarkLayers(watermarkSettings)) {
    // A layer is finished on its own empty canvas first, so that its opacity applies once to the
    // whole layer and not to each overlapping part of it.
    const overlay = createPen(picture.canvas);
    await drawWatermarkLayer(overlay, layer);
    picture.globalAlpha = layer.opacity;
    picture.drawImage(overlay.canvas, 0, 0);
  }
  // Parameters and capitals are dropped, so "Image/PNG; x=1" counts as image/png. An empty type or
  // image/gif becomes JPEG.
  const type = (outputType.split(";")[0] ?? "").trim().toLowerCase();
  return encode(picture.canvas, OUTPUT_TYPES.includes(type) ? type : "image/jpeg", quality);
}

function createPen({ width, height }: { width: number; height: number }): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  Object.assign(canvas, { width, height });
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("catalog-watermark-context-missing");
  return pen;
}

/** Some browsers can't write every type; each writes PNG. */
async function encode(canvas: HTMLCanvasElement, type: string, quality: number): Promise<Blob> {
  const write = (wanted: string) => new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, wanted, quality));
  // toBlob gives null on failure, which leads to one more try as PNG.
  const picture = (await write(type)) ?? (await write("image/png"));
  if (!picture) throw new Error("catalog-watermark-canvas-empty");
  return picture;
}
