/**
 * Puts a picture on an opaque white canvas of whole-pixel size, and weighs RGBA bytes into one
 * brightness per pixel.
 */
export type Pixels = Pick<ImageData, "data" | "width" | "height">;

interface Size {
  width: number;
  height: number;
}

/** A canvas whose pixels are read, with the picture on white: what is transparent would be black otherwise. */
export function drawOnWhite(picture: CanvasImageSource | null, { width, height }: Size): CanvasRenderingContext2D {
  const canvas = document.createElement("canvas");
  // Rounding alone would turn a width of 0.4 into 0, and a canvas without area has no pixels to
  // read.
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  const pen = canvas.getContext("2d", { alpha: false, willReadFrequently: true });
  if (!pen) throw new Error("canvas-unavailable");
  pen.fillStyle = "#fff";
  pen.fillRect(0, 0, canvas.width, canvas.height);
  pen.imageSmoothingQuality = "high";
  if (picture) pen.drawImage(picture, 0, 0, canvas.width, canvas.height);
  return pen;
}

/**
 * The index counts pixels, not bytes: pixel 2 reads bytes 8, 9 and 10. The weights add up to 1, so
 * the result stays within 0 to 255.
 */
export const readLuma = (data: Uint8ClampedArray, pixel: number) =>
  0.299 * (data[4 * pixel] ?? 0) + 0.587 * (data[4 * pixel + 1] ?? 0) + 0.114 * (data[4 * pixel + 2] ?? 0);
