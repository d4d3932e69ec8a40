import { readBase64AsBlob } from "../../../core/native/fileContents";
import { exportCanvasWithinBudget, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";
import { type PremiumAssetType, premiumAssetExtensions, premiumAssetRules } from "./assetRules";

/** The sizes to try, as shares of the longest side that the kind of picture may have. */
const SIZE_STEPS = [1, 0.85, 0.7, 0.55, 0.4, 0.3, 0.22];
const SMALLEST_SIDE = 320;
const QUALITY_STEPS = [0.9, 0.82, 0.74, 0.66, 0.58, 0.5, 0.42];

interface OptimizedAsset {
  file: File;
  /** Tells the owner what was done with the picture. */
  warnings: string[];
}

/** Makes a picture that is too heavy smaller: it lowers the quality and the size until the file is light enough. */
export async function optimizePremiumAssetFile(file: File, type: PremiumAssetType): Promise<OptimizedAsset> {
  const { maxBytes, maxSide } = premiumAssetRules[type];
  if (file.size <= maxBytes) return { file, warnings: [] };
  const photo = await readScaledPhoto(file, maxSide).catch(() => {
    throw new Error("No se pudo preparar la imagen seleccionada.");
  });
  try {
    const picture = await writeWithin(photo, type);
    const lighter = nameLike(file, picture);
    const sizes = `de ${toMegabytes(file)} MB a ${toMegabytes(lighter)} MB`;
    const isLight = lighter.size <= maxBytes;
    const warning = isLight
      ? `Quorvi optimizo la imagen automaticamente ${sizes}.`
      : "Quorvi redujo la imagen al menor tamano compatible disponible.";
    return { file: lighter, warnings: [warning] };
  } catch {
    // Cheap phones may not have enough memory to draw the picture.
    return { file, warnings: ["Este dispositivo no pudo optimizar la imagen automaticamente."] };
  } finally {
    photo.close();
  }
}

const toMegabytes = ({ size }: Blob) => (size / 1_048_576).toFixed(1);

/**
 * Lowers quality and size until the picture is light enough. A logo never becomes a JPEG, since it may be transparent.
 * Other pictures do in browsers that can't write WebP.
 */
async function writeWithin(photo: ImageBitmap, type: PremiumAssetType): Promise<Blob> {
  const { maxBytes, maxSide } = premiumAssetRules[type];
  const longestSide = Math.max(photo.width, photo.height);
  const toWidth = (step: number) => {
    const side = Math.max(SMALLEST_SIDE, Math.round(maxSide * step));
    return Math.max(1, Math.round(photo.width * Math.min(1, side / longestSide)));
  };
  const address = await exportCanvasWithinBudget(scaleCanvas(photo, photo.width), maxBytes, type === "logo", {
    candidateWidths: SIZE_STEPS.map(toWidth),
    qualities: QUALITY_STEPS,
    withoutPng: true,
  });
  const picture = readBase64AsBlob(address, /^data:([^;,]+)/.exec(address)?.[1] ?? "");
  if (!picture) throw new Error("canvas-unavailable");
  return picture;
}

const LONGEST_NAME = 60;

/** Names the new file like the chosen one, with the extension of its new type. */
function nameLike({ name }: File, picture: Blob): File {
  const base =
    name
      .replace(/\.[^.]*$/, "")
      .replace(/[^\w-]+/g, "-")
      .slice(0, LONGEST_NAME) || "imagen";
  return new File([picture], `${base}.${premiumAssetExtensions[picture.type]}`, { type: picture.type });
}
