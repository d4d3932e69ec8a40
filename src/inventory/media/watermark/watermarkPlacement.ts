import type { Point } from "../../../ui/images/photoText/layerPlacement";
import {
  type CatalogWatermarkLayer,
  isWatermarkEnabled,
  normalizeCatalogWatermark,
  normalizeCatalogWatermarkLayer,
} from "./watermarkSettings";

/**
 * These functions decide which layers are drawn over a photo, and where. The editor, the catalog's pages and the marked
 * photos all use them, so that a store's watermark is in the same place everywhere. Each accepts a store's record, a
 * published catalog or only the settings.
 */
export function getVisibleWatermarkLayers(holder: unknown): CatalogWatermarkLayer[] {
  // This is checked first, because it is asked for every photo of a catalog, and most stores have no watermark.
  return isWatermarkEnabled(holder) ? normalizeCatalogWatermark(holder).layers.filter(isVisibleWatermarkLayer) : [];
}

/** Photos that already contain the watermark must not get it twice. */
export function needsWatermarkOverlay(holder: unknown): boolean {
  return getVisibleWatermarkLayers(holder).length > 0 && !normalizeCatalogWatermark(holder).embedded;
}

export function isVisibleWatermarkLayer({ enabled, type, imageUrl, text }: CatalogWatermarkLayer): boolean {
  return enabled && (type === "image" ? imageUrl : text) !== "";
}

/** The space between the watermark and the edge, as a share of the photo's shorter side. */
const MARGIN_SHARE = 1 / 30;

interface Size {
  width: number;
  height: number;
}

/**
 * Returns the centre of the layer's box on the photo. The box is rotated about it afterwards, and may then cross the
 * edge.
 */
export function getWatermarkPosition(
  { position, offsetXPercent, offsetYPercent }: CatalogWatermarkLayer,
  photo: Size,
  box: Size = { width: 0, height: 0 },
): Point {
  if (position === "custom") {
    return { x: (photo.width * offsetXPercent) / 100, y: (photo.height * offsetYPercent) / 100 };
  }
  const margin = Math.min(photo.width, photo.height) * MARGIN_SHARE;
  const place = (length: number, boxLength: number, [start, end]: [start: string, end: string]) => {
    if (position.includes(start)) return margin + boxLength / 2;
    return position.includes(end) ? length - margin - boxLength / 2 : length / 2;
  };
  return {
    x: place(photo.width, box.width, ["left", "right"]),
    y: place(photo.height, box.height, ["top", "bottom"]),
  };
}

/** Keeps the layer in its place on the photo, but lets it be moved anywhere from there. */
export function releaseWatermarkLayer(layer: CatalogWatermarkLayer, photo: Size, box: Size): CatalogWatermarkLayer {
  const { x, y } = getWatermarkPosition(layer, photo, box);
  const place = { offsetXPercent: (x * 100) / photo.width, offsetYPercent: (y * 100) / photo.height };
  return normalizeCatalogWatermarkLayer({ ...layer, ...place, position: "custom" });
}

export function getShadowColor({ shadowColor, shadowOpacity }: CatalogWatermarkLayer): string {
  const opacity = Math.round(shadowOpacity * 255);
  return `${shadowColor}${opacity.toString(16).padStart(2, "0")}`;
}
