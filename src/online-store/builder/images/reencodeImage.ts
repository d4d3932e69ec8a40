import { readBase64AsBlob } from "../../../core/native/fileContents";
import { exportCanvasWithinBudget, scaleCanvas } from "../../../ui/images/canvasExport";
import { readScaledPhoto } from "../../../ui/images/scaledPhoto";
import { type PremiumAssetType, premiumAssetExtensions, premiumAssetRules } from "./assetRules";

/** Of the longest side that its kind may have. */
const SIZE_STEPS = [1, 0.85, 0.7, 0.55, 0.4, 0.3, 0.22];
const SMALLEST_SIDE = 320;
const QUALITY_STEPS = [0.9, 0.82, 0.74, 0.66, 0.58, 0.5, 0.42];

interface OptimizedAsset {
  file: File;
  /** For the owner, on what became of the picture. */
  warnings: string[];
}

/** Writes a picture that is too heavy anew: ever coarser and smaller, until it is light enough. */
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
    // Cheap phones run out of room for drawings.
    return { file, warnings: ["Este dispositivo no pudo optimizar la imagen automaticamente."] };
  } finally {
    photo.close();
  }
}

const toMegabytes = ({ size }: Blob) => (size / 1_048_576).toFixed(1);

/** A logo may be transparent, which a JPEG can't be. Of any other picture, browsers that write no WebP write a JPEG. */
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

/** As the picked file is called, with the ending of what it is now. */
function nameLike({ name }: File, picture: Blob): File {
  const base =
    name
      .replace(/\.[^.]*$/, "")
      .replace(/[^\w-]+/g, "-")
      .slice(0, LONGEST_NAME) || "imagen";
  return new File([picture], `${base}.${premiumAssetExtensions[picture.type]}`, { type: picture.type });
}
