import { readBlobAsBase64 } from "../../core/native/fileContents";
import { getPen } from "./canvasPen";

export interface ImageExportOptions {
  /** Tried in this order, after the canvas's own width. */
  candidateWidths?: readonly number[];
  /** Qualities between 0 and 1, tried in this order at each width. */
  qualities?: readonly number[];
  /** When nothing keeps to the budget, the first picture within this limit is taken. */
  hardMaxBytes?: number;
  /** A PNG loses nothing, but of a photo it is several times as heavy. */
  withoutPng?: boolean;
}

const DEFAULT_WIDTHS = [720, 640, 560, 480, 420, 380, 340, 300, 260, 220, 190, 170, 150];
const DEFAULT_QUALITIES = [0.92, 0.86, 0.8, 0.74, 0.68, 0.62, 0.56, 0.5];

/**
 * The canvas as a data URL of at most so many bytes: as a PNG if it fits, else ever smaller and coarser. When nothing fits
 * it is the smallest that came out. Takes seconds on a cheap phone.
 */
export async function exportCanvasWithinBudget(
  canvas: HTMLCanvasElement,
  maxBytes = 10_240,
  forbidJpeg = false,
  { candidateWidths = [], qualities = [], hardMaxBytes = 0, withoutPng = false }: ImageExportOptions = {},
): Promise<string> {
  let smallest = withoutPng ? "" : await encode(canvas, "image/png");
  if (smallest && estimateDataUrlBytes(smallest) <= maxBytes) return smallest;

  let tolerable = "";
  const usableQualities = qualities.filter((quality) => quality > 0 && quality <= 1);
  const triedQualities = usableQualities.length ? usableQualities : DEFAULT_QUALITIES;
  const widths = [canvas.width, ...(candidateWidths.length ? candidateWidths : DEFAULT_WIDTHS)];
  for (const width of new Set(widths.filter((width) => width <= canvas.width))) {
    const scaled = scaleCanvas(canvas, width);
    const drawings = prepareDrawings(scaled, forbidJpeg);
    const heaviest = Math.max(maxBytes, hardMaxBytes);
    // With less than a byte for each point, even the coarsest picture can be too heavy. Then the finer ones needn't be tried:
    // each takes a phone a while.
    if (heaviest < scaled.width * scaled.height) {
      smallest = findSmallest([smallest, ...(await encodeAll(drawings, Math.min(...triedQualities)))]);
      if (estimateDataUrlBytes(smallest) > heaviest) continue;
    }
    for (const quality of triedQualities) {
      const pictures = await encodeAll(drawings, quality);
      const light = pictures.find((picture) => estimateDataUrlBytes(picture) <= maxBytes);
      if (light) return light;
      tolerable ||= pictures.find((picture) => estimateDataUrlBytes(picture) <= hardMaxBytes) ?? "";
      smallest = findSmallest([smallest, ...pictures]);
    }
  }
  return tolerable || smallest;
}

const findSmallest = (pictures: readonly string[]) =>
  pictures.reduce((best, next) => (best && next.length >= best.length ? best : next));

interface TypedDrawing {
  type: "image/webp" | "image/jpeg";
  canvas: HTMLCanvasElement;
  /** What a browser gives that can't write the type: the same at every quality, and slow to make. */
  png?: string;
}

/** A JPEG can't be transparent: what is so would turn black. */
function prepareDrawings(canvas: HTMLCanvasElement, forbidJpeg: boolean): TypedDrawing[] {
  const webp: TypedDrawing = { type: "image/webp", canvas };
  return forbidJpeg ? [webp] : [webp, { type: "image/jpeg", canvas: layOnWhite(canvas) }];
}

function layOnWhite(canvas: HTMLCanvasElement): HTMLCanvasElement {
  const copy = scaleCanvas(canvas, canvas.width);
  const pen = getPen(copy);
  pen.globalCompositeOperation = "destination-over";
  pen.fillStyle = "#ffffff";
  pen.fillRect(0, 0, copy.width, copy.height);
  return copy;
}

/**
 * Writes the drawings in each format. Some browsers can't write WebP and give a PNG instead, which only counts if a
 * JPEG would lose transparent parts.
 */
async function encodeAll(drawings: readonly TypedDrawing[], quality: number): Promise<string[]> {
  const pictures = await Promise.all(
    drawings.map(async (drawing) => {
      const picture = drawing.png ?? (await encode(drawing.canvas, drawing.type, quality));
      if (isPng(picture)) drawing.png = picture;
      return picture;
    }),
  );
  return pictures.filter((picture) => drawings.length === 1 || !isPng(picture));
}

const isPng = (dataUrl: string) => dataUrl.startsWith("data:image/png");

const WIDEST_AT_ONCE = 720;

/** The page goes on answering while a large picture is written. For a small one, only getting ready would take longer. */
async function encode(canvas: HTMLCanvasElement, type: string, quality?: number): Promise<string> {
  if (canvas.width <= WIDEST_AT_ONCE) return canvas.toDataURL(type, quality);
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  if (!picture) throw new Error("canvas-unavailable");
  return `data:${picture.type};base64,${await readBlobAsBase64(picture)}`;
}

/** The size of a data URL's content, correct to within two bytes. */
function estimateDataUrlBytes(dataUrl: string): number {
  const comma = dataUrl.indexOf(",");
  return comma < 0 ? dataUrl.length : Math.ceil((dataUrl.length - comma - 1) * 0.75);
}

/** A copy of that width. */
export function scaleCanvas(canvas: HTMLCanvasElement | ImageBitmap, width: number): HTMLCanvasElement {
  const scaled = document.createElement("canvas");
  scaled.width = width;
  scaled.height = Math.max(1, Math.round((width * canvas.height) / canvas.width));
  const pen = scaled.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  pen.imageSmoothingQuality = "high";
  pen.drawImage(canvas, 0, 0, scaled.width, scaled.height);
  return scaled;
}

/** Product photos: as sharp as a catalog can use them. */
export const productPhotoExportPreset = {
  maxBytes: 2_097_152,
  outputEdge: 1_440,
  compressionOptions: {
    candidateWidths: [1_440, 1_280, 1_180, 1_080, 960, 840],
    qualities: [0.98, 0.96, 0.94, 0.92, 0.9, 0.86],
    hardMaxBytes: 2_621_440,
  },
};

/** Photos of the parts that a product is made of. */
export const componentPhotoExportPreset = {
  maxBytes: 307_200,
  outputEdge: 520,
  compressionOptions: {
    candidateWidths: [520, 480, 420, 360, 320, 280, 240, 200, 180],
    qualities: [0.86, 0.8, 0.74, 0.68, 0.62, 0.56, 0.5, 0.44, 0.38],
  },
};
