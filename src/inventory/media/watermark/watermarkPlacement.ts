import type { Point } from "../../../ui/images/photoText/layerPlacement";
import {
  type CatalogWatermarkLayer,
  isWatermarkEnabled,
  normalizeCatalogWatermark,
  normalizeCatalogWatermarkLayer,
} from "./watermarkSettings";

/**
 * Which layers are drawn over a photo, and where. The editor, the catalog's pages and the marked photos all ask here, so that
 * a store's mark stands in the same place everywhere. Each takes a store's record, a published catalog or the settings alone.
 */
export function getVisibleWatermarkLayers(holder: unknown): CatalogWatermarkLayer[] {
  // Every photo of a catalog asks, and most stores have no mark.
  return isWatermarkEnabled(holder) ? normalizeCatalogWatermark(holder).layers.filter(isVisibleWatermarkLayer) : [];
}

/** Photos that carry the mark in their pixels must not get it twice. */
export function needsWatermarkOverlay(holder: unknown): boolean {
  return getVisibleWatermarkLayers(holder).length > 0 && !normalizeCatalogWatermark(holder).embedded;
}

export function isVisibleWatermarkLayer({ enabled, type, imageUrl, text }: CatalogWatermarkLayer): boolean {
  return enabled && (type === "image" ? imageUrl : text) !== "";
}

/** Of the photo's shorter side, between the mark and the edge. */
const MARGIN_SHARE = 1 / 30;

interface Size {
  width: number;
  height: number;
}

/** The middle of the layer's box on the photo. The box is turned about it afterwards, and may then cross the edge. */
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

/** The same place on the photo, from which it can be moved anywhere. */
export function releaseWatermarkLayer(layer: CatalogWatermarkLayer, photo: Size, box: Size): CatalogWatermarkLayer {
  const { x, y } = getWatermarkPosition(layer, photo, box);
  const place = { offsetXPercent: (x * 100) / photo.width, offsetYPercent: (y * 100) / photo.height };
  return normalizeCatalogWatermarkLayer({ ...layer, ...place, position: "custom" });
}

export function getShadowColor({ shadowColor, shadowOpacity }: CatalogWatermarkLayer): string {
  const opacity = Math.round(shadowOpacity * 255);
  return `${shadowColor}${opacity.toString(16).padStart(2, "0")}`;
}
