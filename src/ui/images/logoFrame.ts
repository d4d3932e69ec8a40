import { normalizeHexColor } from "../../core/rules/colours";
import { clamp } from "../../core/rules/rounding";

export type PhotoAspectRatio = "1:1" | "3:4";

export interface FrameSize {
  width: number;
  height: number;
}

export function getLogoFrameSize(aspect: PhotoAspectRatio = "1:1", edge = 720): FrameSize {
  const width = clamp(Math.round(edge), 320, 1_440);
  return { width, height: aspect === "3:4" ? Math.round((width * 4) / 3) : width };
}

export const MIN_LOGO_SCALE = 0.6;
export const MAX_LOGO_SCALE = 4;

export function clampLogoScale(scale: number): number {
  return clamp(scale, MIN_LOGO_SCALE, MAX_LOGO_SCALE);
}

export function formatLogoScale(scale: number): string {
  return String(Number(clampLogoScale(scale).toFixed(2)));
}

/** In pixels of the frame, whatever its size on the screen. */
export const MAX_LOGO_OFFSET = 360;

export function clampLogoOffset(offset: number): number {
  return clamp(Math.round(offset), -MAX_LOGO_OFFSET, MAX_LOGO_OFFSET);
}

/** As stores keep it: a colour, "black", "transparent", or "gray" from the time before there were transparent logos. */
export function getLogoBackgroundColor(value = "black"): string {
  if (value === "transparent" || value === "gray") return "transparent";
  return normalizeHexColor(value) || "#000000";
}

/** The colour behind a shown logo. A transparent one was drawn for a white page, and would vanish in dark mode. */
export function getLogoGroundColor(value?: string): string {
  const color = getLogoBackgroundColor(value);
  return color === "transparent" ? "#ffffff" : color;
}

export const DEFAULT_TINT = "#111827";

export type Drawing = HTMLImageElement | HTMLCanvasElement | ImageBitmap;

export interface LogoLook {
  background: string;
  scale: number;
  offsetX: number;
  offsetY: number;
  /** Paints whatever the picture shows in this one colour. */
  tintColor?: string;
}

export function drawLogoFrame(
  canvas: HTMLCanvasElement,
  image: Drawing,
  { background, scale, offsetX, offsetY, tintColor }: LogoLook,
  { width, height }: FrameSize,
): void {
  const fit = Math.min(width / image.width, height / image.height) * scale;
  const [drawnWidth, drawnHeight] = [image.width * fit, image.height * fit];
  const drawImage = (pen: CanvasRenderingContext2D) => {
    const [left, top] = [(width - drawnWidth) / 2 + offsetX, (height - drawnHeight) / 2 + offsetY];
    pen.drawImage(image, left, top, drawnWidth, drawnHeight);
  };

  const pen = prepareCanvas(canvas, { width, height });
  const ground = getLogoBackgroundColor(background);
  if (ground !== "transparent") {
    pen.fillStyle = ground;
    pen.fillRect(0, 0, width, height);
  }
  if (tintColor === undefined) {
    drawImage(pen);
    return;
  }
  const silhouette = document.createElement("canvas");
  const brush = prepareCanvas(silhouette, { width, height });
  drawImage(brush);
  brush.globalCompositeOperation = "source-in";
  brush.fillStyle = normalizeHexColor(tintColor) || DEFAULT_TINT;
  brush.fillRect(0, 0, width, height);
  pen.drawImage(silhouette, 0, 0);
}

/** Setting its size empties a canvas. */
function prepareCanvas(canvas: HTMLCanvasElement, { width, height }: FrameSize): CanvasRenderingContext2D {
  canvas.width = width;
  canvas.height = height;
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  pen.imageSmoothingQuality = "high";
  return pen;
}
