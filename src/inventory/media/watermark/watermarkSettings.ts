import { type Fields, isRecord, toFields } from "../../../core/rules/cloudValues";
import { normalizeHexColor } from "../../../core/rules/colours";
import { numberWithin, roundTo } from "../../../core/rules/rounding";
import { isLocalImageSource, toSafeHttpUrl } from "../../../core/rules/safeAddresses";
import { asArray, firstText, sanitizePlainText, toText } from "../../../core/rules/text";
import {
  MAX_IMAGE_PERCENT,
  MAX_TEXT_SIZE,
  MIN_IMAGE_PERCENT,
  MIN_TEXT_SIZE,
  normalizeRotation,
} from "../../../ui/images/photoText/layerPlacement";
import { MAX_PHOTO_TEXT_LENGTH } from "../../../ui/images/photoText/productPhotoText";
import { DEFAULT_WATERMARK_FONT, findWatermarkFont } from "../../../ui/images/photoText/watermarkFonts";

interface WatermarkOption {
  /** The value that is stored. */
  value: string;
  label: string;
}

export const WATERMARK_POSITION_OPTIONS: readonly WatermarkOption[] = [
  { value: "top-left", label: "Arriba izquierda" },
  { value: "top-center", label: "Arriba centro" },
  { value: "top-right", label: "Arriba derecha" },
  { value: "center-left", label: "Centro izquierda" },
  { value: "center", label: "Centro" },
  { value: "center-right", label: "Centro derecha" },
  { value: "bottom-left", label: "Abajo izquierda" },
  { value: "bottom-center", label: "Abajo centro" },
  { value: "bottom-right", label: "Abajo derecha" },
  { value: "custom", label: "Personalizada" },
];

export const WATERMARK_FONT_WEIGHT_OPTIONS: readonly WatermarkOption[] = "300 400 500 600 700 800 900"
  .split(" ")
  .map((weight) => ({ value: weight, label: weight }));

/**
 * How each field of a layer is read, whatever the store's record holds. The fields have the order of the stored text,
 * by which a photo that was already marked is found again.
 */
const FIELDS = {
  enabled: Boolean,
  type: (value: unknown) => (toText(value).trim() === "image" ? "image" : "text"),
  text: (value: unknown) => sanitizePlainText(value, MAX_PHOTO_TEXT_LENGTH),
  imageUrl: (value: unknown) => (isLocalImageSource(value) ? toText(value).trim() : toSafeHttpUrl(value)),
  position: oneOf(WATERMARK_POSITION_OPTIONS, "bottom-right"),
  offsetXPercent: numberWithin(0, 100, 86, 1),
  offsetYPercent: numberWithin(0, 100, 86, 1),
  opacity: numberWithin(0.05, 0.9, 0.42, 2),
  /** The size in units of which the photo's shorter side has 420. The lengths below use the same unit. */
  textSize: numberWithin(MIN_TEXT_SIZE, MAX_TEXT_SIZE, 22, 2),
  /** The picture's width, in percent of the photo's width. */
  imageSizePercent: numberWithin(MIN_IMAGE_PERCENT, MAX_IMAGE_PERCENT, 24, 2),
  rotation: (value: unknown) => roundTo(normalizeRotation(roundTo(Number(value), 1)), 1),
  fontFamily: (value: unknown) => findWatermarkFont(value)?.value ?? DEFAULT_WATERMARK_FONT,
  fontWeight: oneOf(WATERMARK_FONT_WEIGHT_OPTIONS, "800"),
  color: colourOr("#ffffff"),
  letterSpacing: numberWithin(0, 8, 0.8, 1),
  shadowEnabled: (value: unknown) => value !== false,
  shadowColor: colourOr("#000000"),
  shadowOpacity: numberWithin(0.05, 1, 0.45, 2),
  shadowBlur: numberWithin(0, 24, 8),
  outlineEnabled: Boolean,
  outlineColor: colourOr("#000000"),
  outlineWidth: numberWithin(0, 8, 1),
  imageCornerRadiusPercent: numberWithin(0, 50, 0),
};

/** A text or a picture that lies over the catalog's photos. */
export type CatalogWatermarkLayer = { [Field in keyof typeof FIELDS]: ReturnType<(typeof FIELDS)[Field]> };

/** The settings of the watermark. They repeat the first layer's fields, because earlier versions had only one layer. */
export interface CatalogWatermarkSettings extends CatalogWatermarkLayer {
  /** True if the watermark as a whole is switched on. */
  enabled: boolean;
  /** One or two layers. The second lies above the first. */
  layers: CatalogWatermarkLayer[];
  /** True if the photos that belong to this record already contain the watermark. */
  embedded: boolean;
  /** Whether merchants' feeds get the marked photos. */
  merchantEnabled: boolean;
}

const MOST_LAYERS = 2;

/** Reads the settings from a store's record, a published catalog or the settings themselves. */
export function normalizeCatalogWatermark(holder: unknown): CatalogWatermarkSettings {
  const settings = pickWatermarkSettings(toFields(holder));
  const stored = asArray(settings.layers);
  const layers = (stored.length ? stored : [{ ...settings, enabled: true }])
    .slice(0, MOST_LAYERS)
    .map((layer) => normalizeCatalogWatermarkLayer({ ...toFields(layer), enabled: toFields(layer).enabled !== false }));
  return {
    ...(layers[0] ?? normalizeCatalogWatermarkLayer({})),
    enabled: Boolean(settings.enabled),
    layers,
    embedded: settings.embedded === true,
    merchantEnabled: settings.merchantEnabled !== false,
  };
}

export const isWatermarkEnabled = (holder: unknown) => Boolean(pickWatermarkSettings(toFields(holder)).enabled);

const OWN_FIELDS = ["enabled", "type", "text", "imageUrl", "position", "rotation", "fontFamily", "layers"];

function pickWatermarkSettings(holder: Fields): Fields {
  const held = holder.catalogWatermark || toFields(holder.settings).catalogWatermark;
  if (isRecord(held)) return held;
  return OWN_FIELDS.some((field) => field in holder) ? holder : {};
}

export function normalizeCatalogWatermarkLayer(stored: Fields): CatalogWatermarkLayer {
  const layer: Fields = { ...stored, imageUrl: firstText(stored.imageUrl, stored.image, stored.url) };
  const read = Object.entries(FIELDS).map(([field, readField]) => [field, readField(layer[field])]);
  return Object.fromEntries(read) as CatalogWatermarkLayer;
}

function oneOf(options: readonly WatermarkOption[], fallback: string) {
  return (value: unknown) => {
    const text = toText(value).trim();
    return options.some((option) => option.value === text) ? text : fallback;
  };
}

function colourOr(fallback: string) {
  return (value: unknown) => normalizeHexColor(value) || fallback;
}
