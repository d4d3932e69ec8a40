import { toFields } from "../core/rules/cloudValues";
import { toText } from "../core/rules/text";
import { cleanPremiumText, toPremiumId } from "./documentText";
import { readOnce } from "./readOnce";
import { typedText } from "./sectionSettings/typedTexts";
import { choiceOf, entryOf, numberOf, type ReadBy, type Reader, recordOf } from "./settingReaders";

/** The parts of a picture that can stay visible when it is cropped. */
export const premiumImageFocalPoints = [
  { id: "center", label: "Centro", position: "50% 50%" },
  { id: "top", label: "Arriba", position: "50% 12%" },
  { id: "bottom", label: "Abajo", position: "50% 88%" },
  { id: "left", label: "Izquierda", position: "12% 50%" },
  { id: "right", label: "Derecha", position: "88% 50%" },
  { id: "top-left", label: "Arriba izq.", position: "12% 12%" },
  { id: "top-right", label: "Arriba der.", position: "88% 12%" },
  { id: "bottom-left", label: "Abajo izq.", position: "12% 88%" },
  { id: "bottom-right", label: "Abajo der.", position: "88% 88%" },
] as const;

export type PremiumImageFocalPoint = (typeof premiumImageFocalPoints)[number]["id"];

export const premiumImageAspectRatios = [
  { id: "auto", label: "Original", ratio: "" },
  { id: "1:1", label: "Cuadrado", ratio: "1 / 1" },
  { id: "4:3", label: "Horizontal 4:3", ratio: "4 / 3" },
  { id: "3:4", label: "Vertical 3:4", ratio: "3 / 4" },
  { id: "16:9", label: "Panoramico", ratio: "16 / 9" },
  { id: "9:16", label: "Historia", ratio: "9 / 16" },
  { id: "3:2", label: "Foto 3:2", ratio: "3 / 2" },
] as const;

export const premiumImageMaskShapes = [
  { id: "rectangle", label: "Rectangulo" },
  { id: "rounded", label: "Redondeado" },
  { id: "circle", label: "Circulo" },
  { id: "ellipse", label: "Elipse" },
  { id: "arch", label: "Arco" },
  { id: "diamond", label: "Diamante" },
  { id: "hexagon", label: "Hexagono" },
  { id: "blob", label: "Organico" },
] as const;

type MaskShape = (typeof premiumImageMaskShapes)[number]["id"];

/** CSS properties with the names that React uses. */
export type ImageStyle = Record<string, string | number>;

/** Shapes that are missing here only have round corners. */
const MASKS: Partial<Record<MaskShape, ImageStyle>> = {
  circle: { clipPath: "circle(50% at 50% 50%)", borderRadius: "50%" },
  ellipse: { clipPath: "ellipse(48% 42% at 50% 50%)", borderRadius: "50%" },
  diamond: { clipPath: "polygon(50% 0%, 100% 50%, 50% 100%, 0% 50%)" },
  hexagon: { clipPath: "polygon(25% 4%, 75% 4%, 100% 50%, 75% 96%, 25% 96%, 0% 50%)" },
  arch: { borderRadius: "50% 50% 10% 10% / 42% 42% 10% 10%" },
  blob: { borderRadius: "43% 57% 62% 38% / 48% 39% 61% 52%" },
};

export const normalizePremiumImageFit = choiceOf(["cover", "contain"]);

const readFocalPoint = entryOf(premiumImageFocalPoints);
export const normalizePremiumFocalPoint: Reader<PremiumImageFocalPoint> = (stored) =>
  readFocalPoint(toPremiumId(stored));

const isOn: Reader<boolean> = Boolean;

const readCrop = recordOf({
  /** The offset, in per cent of the picture's own size. */
  x: numberOf(-100, 100, 0),
  y: numberOf(-100, 100, 0),
  zoom: numberOf(1, 4, 1),
  rotation: numberOf(-180, 180, 0),
  flipX: isOn,
  flipY: isOn,
  aspectRatio: entryOf(premiumImageAspectRatios),
  mask: entryOf(premiumImageMaskShapes),
});

export type PremiumImageCrop = ReturnType<typeof normalizePremiumImageCrop>;

export function normalizePremiumImageCrop(stored: unknown) {
  const crop = readCrop(stored);
  /** The radius of the corners, in per cent. */
  const radius = numberOf(0, 50, crop.mask === "rounded" ? 12 : 0)(toFields(stored).radius);
  return { ...crop, radius };
}

export const LONGEST_IMAGE_ADDRESS = 2_048;

/** Drops an address that is too long, since half an address shows nothing. */
function readImageAddress(stored: unknown): string {
  const address = toText(stored);
  return address.length > LONGEST_IMAGE_ADDRESS ? "" : cleanPremiumText(address, LONGEST_IMAGE_ADDRESS);
}

/**
 * Returns true when the owner has framed the picture. The aspect ratio alone doesn't count, since a cover gets it from
 * the store's style.
 */
export function isPremiumImageCropped(stored: unknown): boolean {
  const { x, y, zoom, rotation, flipX, flipY, mask, radius } = normalizePremiumImageCrop(stored);
  return Boolean(x || y || zoom !== 1 || rotation || flipX || flipY || mask !== "rectangle" || radius);
}

const LARGEST_IMAGE_BYTES = 25 * 1_024 * 1_024;
const LARGEST_SIDE = 12_000;

const readAsset = readOnce(
  recordOf({
    path: typedText(260),
    url: readImageAddress,
    contentType: typedText(60),
    size: numberOf(0, LARGEST_IMAGE_BYTES, 0),
    width: numberOf(0, LARGEST_SIDE, 0),
    height: numberOf(0, LARGEST_SIDE, 0),
    uploadedAt: typedText(40),
  }),
);

/** Returns the data of an uploaded picture, or null when there is none. */
export function normalizePremiumSectionImageAsset(stored: unknown): ReturnType<typeof readAsset> | null {
  const asset = readAsset(stored);
  return asset.path || asset.url ? asset : null;
}

/** What a section stores about its picture. Any part may be missing. */
interface FramedImage {
  imageFit?: unknown;
  imageFocalPoint?: unknown;
  imageCrop?: unknown;
}

interface FrameOptions {
  respectAspectRatio?: boolean;
  respectMask?: boolean;
}

export const getPremiumFocalObjectPosition = (focalPoint: unknown): string =>
  premiumImageFocalPoints.find(({ id }) => id === normalizePremiumFocalPoint(focalPoint))?.position ?? "50% 50%";

export function getPremiumImageMaskStyle(stored: unknown): ImageStyle {
  const { mask, radius } = normalizePremiumImageCrop(stored);
  return MASKS[mask] ?? { borderRadius: radius && `${radius}%` };
}

/** Returns the style of the element around the picture. */
export function getPremiumImageFrameStyle(
  { imageCrop }: FramedImage,
  base: ImageStyle = {},
  { respectAspectRatio = true, respectMask = true }: FrameOptions = {},
): ImageStyle {
  const { aspectRatio } = normalizePremiumImageCrop(imageCrop);
  const ratio = premiumImageAspectRatios.find(({ id }) => id === aspectRatio)?.ratio;
  return {
    ...base,
    overflow: "hidden",
    ...(respectAspectRatio && ratio && { aspectRatio: ratio }),
    ...(respectMask && getPremiumImageMaskStyle(imageCrop)),
  };
}

/** Returns the style of a picture that is shown without its crop, such as a cover. */
export function getPremiumImageFitStyle(image: FramedImage, base: ImageStyle = {}): ImageStyle {
  return {
    ...base,
    objectFit: normalizePremiumImageFit(image.imageFit),
    objectPosition: getPremiumFocalObjectPosition(image.imageFocalPoint),
  };
}

/** Returns the style of the cropped picture itself. */
export function getPremiumImageMediaStyle(image: FramedImage, base: ImageStyle = {}): ImageStyle {
  const { x, y, zoom, rotation, flipX, flipY } = normalizePremiumImageCrop(image.imageCrop);
  return {
    ...getPremiumImageFitStyle(image, base),
    transform: `translate(${x}%, ${y}%) scale(${zoom}) rotate(${rotation}deg) scale(${flipX ? -1 : 1}, ${flipY ? -1 : 1})`,
    transformOrigin: "center center",
  };
}

export type StoredImage = ReadBy<ReturnType<typeof imageReaders>>;

/** Returns the readers for a section's picture. The fallback applies where the section has no value. */
export function imageReaders(fallback: { imageUrl?: unknown; imageFit?: unknown; imageFocalPoint?: unknown } = {}) {
  return {
    imageUrl: (stored: unknown) => readImageAddress(stored === undefined ? fallback.imageUrl : stored),
    imageAsset: normalizePremiumSectionImageAsset,
    altText: typedText(120),
    imageFit: (stored: unknown) => normalizePremiumImageFit(stored || fallback.imageFit),
    imageFocalPoint: (stored: unknown) => normalizePremiumFocalPoint(stored || fallback.imageFocalPoint),
    imageCrop: normalizePremiumImageCrop,
  };
}
