import { drawOnWhite, type Pixels, readLuma } from "../../core/documents/whitePage";
import type { ReadingConfidence } from "./importResult";

interface PhotoStatistics {
  width: number;
  height: number;
  /** How far the brightness of the pixels is from their average, on a scale up to 255. */
  contrast: number;
  /** How much neighbouring pixels differ. */
  edgeStrength: number;
  /** The share of pixels that are nearly black or nearly white, from 0 to 1. */
  clippedRatio: number;
}

export interface PhotoReadability {
  likelyUnreadable: boolean;
  needsEnhancement: boolean;
  reasons: ("resolucion_baja" | "detalle_bajo" | "reflejo_o_exposicion")[];
  level: ReadingConfidence;
}

type Photo = ImageBitmap | HTMLCanvasElement;

const SAMPLE_SIDE = 640;
/** Letters are recognised best in photos whose longest side is between these two. */
const WANTED_SIDE = 1_500;
export const LONGEST_READ_SIDE = 2_400;
const MOST_ENLARGED = 2;

/**
 * Measures a photo's light and sharpness. Menus hang in dim places and reflect light, so their photos are judged less
 * strictly than those of invoices.
 */
export function measurePhotoStatistics(photo: Photo): PhotoStatistics {
  const { width, height } = photo;
  try {
    const scale = Math.min(1, SAMPLE_SIDE / Math.max(width, height));
    const pen = drawOnWhite(photo, { width: width * scale, height: height * scale });
    return { width, height, ...measureLight(readPixels(pen)) };
  } catch {
    return { width, height, contrast: 0, edgeStrength: 0, clippedRatio: 1 };
  }
}

export function measureLight({ data, width, height }: Pixels): Omit<PhotoStatistics, "width" | "height"> {
  const mean = measureMeanLuma({ data, width, height });
  const sums = { squares: 0, clipped: 0, edges: 0 };
  for (let pixel = 0; pixel < width * height; pixel++) {
    const luma = readLuma(data, pixel);
    sums.squares += (luma - mean) ** 2;
    if (luma <= 10 || luma >= 245) sums.clipped++;
    if (pixel < width || pixel % width === 0) continue;
    const [left, upper] = [readLuma(data, pixel - 1), readLuma(data, pixel - width)];
    sums.edges += (Math.abs(luma - left) + Math.abs(luma - upper)) / 2;
  }
  return {
    contrast: Math.sqrt(sums.squares / (width * height)),
    edgeStrength: sums.edges / Math.max(1, (width - 1) * (height - 1)),
    clippedRatio: sums.clipped / (width * height),
  };
}

function measureMeanLuma({ data, width, height }: Pixels): number {
  let sum = 0;
  for (let pixel = 0; pixel < width * height; pixel++) sum += readLuma(data, pixel);
  return sum / (width * height);
}

export function assessPhotoReadability(photo: PhotoStatistics): PhotoReadability {
  const { contrast, edgeStrength, clippedRatio } = photo;
  const shortSide = Math.min(photo.width, photo.height) || 0;
  const isSmall = shortSide > 0 && shortSide < 480;
  const isFlat = contrast < 17 && edgeStrength < 5;
  const hasGlare = clippedRatio > 0.72;
  const isSoft = edgeStrength < 3.2;
  const likelyUnreadable = shortSide === 0 || (isSmall && isSoft) || isFlat || (hasGlare && contrast < 24);
  const needsEnhancement = likelyUnreadable || isSmall || contrast < 30 || edgeStrength < 8 || clippedRatio > 0.42;
  const reasons: PhotoReadability["reasons"] = [];
  if (isSmall) reasons.push("resolucion_baja");
  if (isFlat || isSoft) reasons.push("detalle_bajo");
  if (hasGlare) reasons.push("reflejo_o_exposicion");
  const level = needsEnhancement ? "medium" : "high";
  return { likelyUnreadable, needsEnhancement, reasons, level: likelyUnreadable ? "low" : level };
}

interface CanvasOptions {
  grey?: boolean;
  /** The factor by which each pixel moves further away from the average. */
  contrastBoost?: number;
}

/** Draws the photo in the size and light in which it is read. */
export function preparePhotoCanvas(
  photo: Photo,
  { grey = false, contrastBoost = 1 }: CanvasOptions = {},
): HTMLCanvasElement {
  const side = Math.max(photo.width, photo.height);
  const enlarged = side < WANTED_SIDE ? Math.min(MOST_ENLARGED, WANTED_SIDE / side) : 1;
  const scale = Math.min(enlarged, LONGEST_READ_SIDE / side);
  const pen = preparePaper(photo, scale);
  if (grey) {
    const pixels = readPixels(pen);
    turnGrey(pixels, contrastBoost);
    pen.putImageData(pixels, 0, 0);
  }
  return pen.canvas;
}

function preparePaper(photo: Photo, scale: number): CanvasRenderingContext2D {
  try {
    return drawOnWhite(photo, { width: photo.width * scale, height: photo.height * scale });
  } catch (cause) {
    throw new Error("No fue posible preparar la foto para lectura.", { cause });
  }
}

/** This is a plain loop because there are millions of pixels. */
function turnGrey(pixels: Pixels, contrastBoost: number): void {
  const { data } = pixels;
  const mean = measureMeanLuma(pixels);
  for (let first = 0; first < data.length; first += 4) {
    const grey = mean + (readLuma(data, first / 4) - mean) * contrastBoost;
    data[first] = grey;
    data[first + 1] = grey;
    data[first + 2] = grey;
  }
}

const readPixels = (pen: CanvasRenderingContext2D) => pen.getImageData(0, 0, pen.canvas.width, pen.canvas.height);
