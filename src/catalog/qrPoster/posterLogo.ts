import { isQuorviNativeAndroid } from "../../core/native/nativeBridge";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { toFields } from "../../core/rules/cloudValues";
import { getColorBrightness, hexToRgb, type Rgb, rgbToHex } from "../../core/rules/colours";
import { loadReceiptLogo } from "../../sales/receipts/picture/receiptLogo";
import { listReceiptLogoCandidates } from "../../sales/receipts/picture/receiptLogoCandidates";
import { getPen } from "../../ui/images/canvasPen";
import { type Drawing, getLogoBackgroundColor } from "../../ui/images/logoFrame";

/** A logo, as it is and without its background colour, which would appear as a box on the poster. */
export interface PosterLogo {
  whole: Drawing;
  cutOut?: {
    drawing: HTMLCanvasElement;
    /** The average colour of the remaining picture. */
    color: string;
  };
}

const LEAST_CONTRAST = 60;

/**
 * Chooses the form of the logo that is visible on the poster. A white logo that was saved on black keeps its black
 * background on white paper.
 */
export function fitLogoToGround({ whole, cutOut }: PosterLogo, ground: string): Drawing {
  if (!cutOut) return whole;
  const contrast = Math.abs(getColorBrightness(cutOut.color) - getColorBrightness(ground));
  return contrast < LEAST_CONTRAST ? whole : cutOut.drawing;
}

/** The time limits are longer than for a receipt, because a poster is printed once and used for years. */
const limits = isQuorviNativeAndroid()
  ? { places: 6, raceMs: 7_000, downloadMs: 6_000, loadMs: 5_000 }
  : { places: 5, raceMs: 6_000, downloadMs: 5_200, loadMs: 4_200 };

/** Loads the store's logo. Null if there is none, or if it can't be loaded. */
export async function loadPosterLogo({
  customLogoAsset,
  customLogo,
  customLogoBg = "transparent",
}: StoreRecord): Promise<PosterLogo | null> {
  const places = listReceiptLogoCandidates([customLogoAsset, customLogo]);
  const logo = await loadReceiptLogo(places, limits);
  const ground = getLogoBackgroundColor(customLogoBg);
  const isPng = toFields(customLogoAsset).contentType === "image/png" || places.some(isPngAddress);
  const cutOut = logo && isPng && ground !== "transparent" ? cutOutLogo(logo, hexToRgb(ground)) : undefined;
  return logo && { whole: logo, cutOut };
}

const isPngAddress = (address: string) => /^data:image\/png|^[^?#]*\.png([?#]|$)/i.test(address);

/** Returns the logo without its background. Undefined if it hasn't that background colour. */
function cutOutLogo(logo: HTMLImageElement, ground: Rgb): PosterLogo["cutOut"] {
  try {
    const drawing = document.createElement("canvas");
    Object.assign(drawing, { width: logo.naturalWidth, height: logo.naturalHeight });
    const pen = getPen(drawing);
    pen.drawImage(logo, 0, 0);
    const picture = pen.getImageData(0, 0, drawing.width, drawing.height);
    if (!clearFlatGround(picture, ground)) return undefined;
    pen.putImageData(picture, 0, 0);
    return { drawing, color: findAverageColor(picture) };
  } catch {
    return undefined;
  }
}

type Picture = Pick<ImageData, "data" | "width" | "height">;

const OPAQUE_FROM = 245;
const TRANSPARENT_SHARE = 0.002;

/**
 * Makes the background transparent. Returns false and changes nothing if a part is already transparent, or if the
 * background has another colour.
 */
export function clearFlatGround(picture: Picture, ground: Rgb): boolean {
  const { data, width, height } = picture;
  let transparent = 0;
  for (let place = 3; place < data.length; place += 4) if ((data[place] ?? 0) < OPAQUE_FROM) transparent++;
  if (transparent > TRANSPARENT_SHARE * width * height || !standsOn(picture, ground)) return false;
  clearGround(picture, ground);
  return true;
}

const BORDER_SAMPLES = 160;
const SAME_COLOUR_WITHIN = 34;
const GROUND_SHARE = 0.52;

/** Returns whether most of the picture's border has that colour. */
function standsOn({ data, width, height }: Picture, ground: Rgb): boolean {
  const border: number[] = [];
  const columnStep = Math.max(1, Math.floor(width / BORDER_SAMPLES));
  const rowStep = Math.max(1, Math.floor(height / BORDER_SAMPLES));
  for (let x = 0; x < width; x += columnStep) border.push(x, (height - 1) * width + x);
  for (let y = 0; y < height; y += rowStep) border.push(y * width, (y + 1) * width - 1);
  const same = border.filter((pixel) => measureDistance(data, 4 * pixel, ground) <= SAME_COLOUR_WITHIN);
  return same.length >= GROUND_SHARE * border.length;
}

const GROUND_WITHIN = 24;
const EDGE_WITHIN = 58;

/**
 * Makes the background transparent. Similar colours at the edges of the drawing only become partly transparent, so that
 * the edges stay smooth.
 */
function clearGround({ data }: Picture, ground: Rgb): void {
  for (let start = 0; start < data.length; start += 4) {
    const distance = measureDistance(data, start, ground);
    if (distance >= EDGE_WITHIN) continue;
    const kept = Math.max(0, distance - GROUND_WITHIN) / (EDGE_WITHIN - GROUND_WITHIN);
    data[start + 3] = Math.round((data[start + 3] ?? 0) * kept);
  }
}

function measureDistance(data: Uint8ClampedArray, start: number, { red, green, blue }: Rgb): number {
  return Math.hypot((data[start] ?? 0) - red, (data[start + 1] ?? 0) - green, (data[start + 2] ?? 0) - blue);
}

/** Returns the average colour of the visible pixels. The more transparent a pixel is, the less it counts. */
export function findAverageColor({ data }: Picture): string {
  let [red, green, blue, weight] = [0, 0, 0, 0];
  for (let start = 0; start < data.length; start += 4) {
    const alpha = data[start + 3] ?? 0;
    red += alpha * (data[start] ?? 0);
    green += alpha * (data[start + 1] ?? 0);
    blue += alpha * (data[start + 2] ?? 0);
    weight += alpha;
  }
  const average = (sum: number) => Math.round(sum / (weight || 1));
  return rgbToHex({ red: average(red), green: average(green), blue: average(blue) });
}
