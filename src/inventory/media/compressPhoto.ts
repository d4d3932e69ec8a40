import { readScaledPhoto } from "../../ui/images/scaledPhoto";
import { COMPONENT_IMAGE_MAX_BYTES } from "./mediaFiles";

/**
 * The steps in which a photo is made smaller and coarser until it is light enough. All qualities are tried for one size
 * before the next.
 */
interface CompressionLadder {
  /** The lengths of the longest side, in pixels. */
  sides: readonly number[];
  qualities: readonly number[];
}

const COMPONENT_LADDER: CompressionLadder = {
  sides: [520, 480, 440, 400, 360, 320, 280, 240],
  qualities: [0.88, 0.82, 0.76, 0.7, 0.64, 0.58, 0.52, 0.46, 0.4],
};

const PRODUCT_LADDER: CompressionLadder = {
  sides: [2_200, 2_000, 1_800, 1_600, 1_440, 1_280, 1_120, 960],
  qualities: [0.94, 0.91, 0.88, 0.84, 0.8, 0.76, 0.72, 0.68],
};

const WHITE = "#ffffff";

/**
 * Returns the photo itself if it is light enough. Otherwise returns the first smaller version that is, or the lightest.
 */
export async function compressInventoryImage(photo: Blob, maxBytes: number): Promise<Blob> {
  const canDraw = typeof document !== "undefined" && typeof createImageBitmap === "function";
  if (photo.size <= maxBytes || !canDraw) return photo;
  const ladder = maxBytes <= COMPONENT_IMAGE_MAX_BYTES ? COMPONENT_LADDER : PRODUCT_LADDER;
  const source = await readScaledPhoto(photo, Math.max(...ladder.sides)).catch(() => {
    throw new Error("inventory-media-image-decode-failed");
  });
  const types = ["image/webp", "image/jpeg", ...(photo.type === "image/png" ? ["image/png"] : [])];
  const compressed = await encodeWithin(source, { ...ladder, types, maxBytes, background: WHITE });
  source.close();
  return compressed?.picture ?? photo;
}

export interface EncodedPicture {
  picture: Blob;
  width: number;
  height: number;
}

interface EncodingLimits extends CompressionLadder {
  maxBytes: number;
  types: readonly string[];
  /**
   * The colour behind transparent parts. A PNG keeps them transparent and ignores it. A JPEG can't, and always gets
   * white.
   */
  background?: string;
}

type Picture = ImageBitmap | HTMLCanvasElement;

/** Returns the first version that is light enough, or else the lightest. A picture is never enlarged. */
export async function encodeWithin(source: Picture, limits: EncodingLimits): Promise<EncodedPicture | null> {
  const { maxBytes, types, qualities, background } = limits;
  const longestSide = Math.max(source.width, source.height);
  let lightest: EncodedPicture | null = null;
  for (const side of new Set(limits.sides.map((each) => Math.min(each, longestSide)))) {
    for (const type of types) {
      const canvas = drawScaled(source, side / longestSide, chooseBackground(type, background));
      for (const quality of qualities) {
        const picture = await encode(canvas, type, quality);
        if (!picture) continue;
        // A browser that can't write the type returns a PNG, which is many times as heavy. So the next type is tried.
        if (picture.type !== type) break;
        const { width, height } = canvas;
        if (!lightest || picture.size < lightest.picture.size) lightest = { picture, width, height };
        if (picture.size <= maxBytes) return { picture, width, height };
        // A PNG has no quality that could be lowered.
        if (type === "image/png") break;
      }
    }
  }
  return lightest;
}

function chooseBackground(type: string, background?: string): string | undefined {
  if (type === "image/png") return undefined;
  return type === "image/jpeg" ? WHITE : background;
}

function drawScaled(source: Picture, scale: number, background?: string): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(source.width * scale));
  canvas.height = Math.max(1, Math.round(source.height * scale));
  const pen = canvas.getContext("2d");
  if (!pen) throw new Error("canvas-unavailable");
  if (background) {
    pen.fillStyle = background;
    pen.fillRect(0, 0, canvas.width, canvas.height);
  }
  pen.imageSmoothingQuality = "high";
  pen.drawImage(source, 0, 0, canvas.width, canvas.height);
  return canvas;
}

function encode(canvas: HTMLCanvasElement, type: string, quality: number): Promise<Blob | null> {
  return new Promise((resolve) => canvas.toBlob(resolve, type, quality));
}
