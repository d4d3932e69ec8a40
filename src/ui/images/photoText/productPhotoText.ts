import { clampNumberOr } from "../../../core/rules/rounding";
import { toText } from "../../../core/rules/text";
import { type LayerPlacement, MAX_TEXT_SIZE, MIN_TEXT_SIZE, normalizeRotation } from "./layerPlacement";
import { DEFAULT_WATERMARK_FONT, findWatermarkFont } from "./watermarkFonts";

/** A text on a photo while the photo is edited. The saved photo has it in its pixels. */
export interface ProductPhotoText extends LayerPlacement {
  text: string;
  /** One of the fonts for photos, by its stored name. */
  fontFamily: string;
  color: string;
}

export const MAX_PHOTO_TEXT_LENGTH = 80;

/** Whatever the controls and fingers give. Without anything, the text that a person begins with. */
export function normalizeProductPhotoText(
  given: { [Field in keyof ProductPhotoText]?: unknown } = {},
): ProductPhotoText {
  const color = toText(given.color);
  return {
    text: toText(given.text ?? "Texto").slice(0, MAX_PHOTO_TEXT_LENGTH),
    fontFamily: findWatermarkFont(given.fontFamily)?.value ?? DEFAULT_WATERMARK_FONT,
    color: /^#[\da-f]{6}$/i.test(color) ? color : "#ffffff",
    textSize: clampNumberOr(36, given.textSize, MIN_TEXT_SIZE, MAX_TEXT_SIZE),
    rotation: normalizeRotation(given.rotation),
    offsetXPercent: clampNumberOr(50, given.offsetXPercent, 0, 100),
    offsetYPercent: clampNumberOr(50, given.offsetYPercent, 0, 100),
  };
}
