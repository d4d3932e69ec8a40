import { drawOnWhite, type Pixels, readLuma } from "../../core/documents/whitePage";
import { readScaledPhoto } from "../../ui/images/scaledPhoto";

type PhotoFault = "too-dark" | "overexposed" | "blurry" | "invalid-image";

interface ImageQuality {
  readable: boolean;
  /** Why the photo can't be read. Empty when it can. */
  reason: PhotoFault | "";
  message: string;
  /** The average brightness. Like the other measures of light it goes from 0 to 255. */
  brightness: number;
  contrast: number;
  sharpness: number;
  /**
   * The part of the photo that is nearly black, from 0 to 1. The next two are the parts that are nearly white, and that
   * lie on an edge.
   */
  darkRatio: number;
  brightRatio: number;
  edgeRatio: number;
}

const LONGEST_SIDE = 1_200;
const PIXELS_TO_LOOK_AT = 250_000;

/** A pixel below `DARK` counts as dark, and one above `BRIGHT` as white. */
const DARK = 42;
const BRIGHT = 248;
/** The difference in brightness between neighbouring pixels that counts as an edge, such as that of a letter. */
const EDGE = 42;

const NO_IMAGE = { brightness: 0, contrast: 0, sharpness: 0, darkRatio: 1, brightRatio: 0, edgeRatio: 0 };

/**
 * Checks whether a photo is bright and sharp enough to be read. Returns null where there is no document to draw it in.
 */
export async function checkInvoicePhoto(photo: Blob): Promise<ImageQuality | null> {
  if (typeof document === "undefined") return null;
  const image = await readScaledPhoto(photo, LONGEST_SIDE);
  try {
    const pen = drawOnWhite(image, image);
    return assessImageQuality(pen.getImageData(0, 0, image.width, image.height));
  } finally {
    image.close();
  }
}

export function assessImageQuality(pixels: Pixels): ImageQuality {
  const { data, width, height } = pixels;
  const hasPixels = width > 0 && height > 0 && data.length >= 4 * width * height;
  if (!hasPixels) return describeQuality("invalid-image", NO_IMAGE);
  const measured = measureLight(pixels);
  return describeQuality(findFault(measured), measured);
}

function invoiceImageQualityMessage(fault: PhotoFault): string {
  if (fault === "too-dark") {
    return "La foto no tiene luz suficiente para leer la factura con fiabilidad. Tómala de nuevo con buena iluminación, sin sombras y con todo el texto enfocado.";
  }
  if (fault === "overexposed") {
    return "La foto tiene demasiada luz y perdió detalle. Tómala de nuevo evitando reflejos, con la factura completa y el texto bien enfocado.";
  }
  return "La foto está borrosa o no tiene contraste suficiente para leerla con fiabilidad. Tómala de nuevo con buena luz, sin movimiento y con todo el texto enfocado.";
}

type Light = typeof NO_IMAGE;

function describeQuality(reason: PhotoFault | "", light: Light): ImageQuality {
  const round = (value: number, digits: number) => Number(value.toFixed(digits));
  return {
    readable: !reason,
    reason,
    message: reason && invoiceImageQualityMessage(reason),
    brightness: round(light.brightness, 1),
    contrast: round(light.contrast, 1),
    sharpness: round(light.sharpness, 1),
    darkRatio: round(light.darkRatio, 3),
    brightRatio: round(light.brightRatio, 3),
    edgeRatio: round(light.edgeRatio, 3),
  };
}

function findFault({ brightness, contrast, sharpness, darkRatio, brightRatio, edgeRatio }: Light): PhotoFault | "" {
  if (brightness < 52 || darkRatio > 0.8) return "too-dark";
  if (brightRatio > 0.992 && contrast < 22) return "overexposed";
  if (contrast < 10 || (sharpness < 8 && edgeRatio < 0.015)) return "blurry";
  return "";
}

/**
 * Measures the light of a photo. In a large one only some pixels are examined, and compared with others at the same
 * distance.
 */
function measureLight({ data, width, height }: Pixels): Light {
  const step = Math.max(1, Math.floor(Math.sqrt((width * height) / PIXELS_TO_LOOK_AT)));
  const lumaAt = (x: number, y: number) => readLuma(data, y * width + x);
  const sums = { visited: 0, luma: 0, squares: 0, dark: 0, bright: 0, inner: 0, curvature: 0, edges: 0 };
  for (let y = 0; y < height; y += step) {
    for (let x = 0; x < width; x += step) {
      const luma = lumaAt(x, y);
      sums.visited += 1;
      sums.luma += luma;
      sums.squares += luma * luma;
      if (luma < DARK) sums.dark += 1;
      if (luma > BRIGHT) sums.bright += 1;
      if (x < step || y < step || x + step >= width || y + step >= height) continue;
      const right = lumaAt(x + step, y);
      const below = lumaAt(x, y + step);
      sums.inner += 1;
      sums.curvature += (4 * luma - lumaAt(x - step, y) - right - lumaAt(x, y - step) - below) ** 2;
      if (Math.abs(luma - right) + Math.abs(luma - below) >= EDGE) sums.edges += 1;
    }
  }
  const brightness = sums.luma / sums.visited;
  return {
    brightness,
    contrast: Math.sqrt(Math.max(0, sums.squares / sums.visited - brightness ** 2)),
    sharpness: Math.sqrt(sums.curvature / Math.max(1, sums.inner)),
    darkRatio: sums.dark / sums.visited,
    brightRatio: sums.bright / sums.visited,
    edgeRatio: sums.edges / Math.max(1, sums.inner),
  };
}
