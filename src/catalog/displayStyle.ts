import { toLowerText, toText } from "../core/rules/text";
import type { PhotoAspectRatio } from "../ui/images/logoFrame";

/** The style in which buyers see the products: as cards, as in a magazine, or in rows. */
export type CatalogDisplayStyle = "classic" | "editorial" | "list";

export function normalizeCatalogDisplayStyle(style: unknown): CatalogDisplayStyle {
  const text = toLowerText(style).trim();
  return text === "editorial" || text === "list" ? text : "classic";
}

/** Returns the aspect ratio of all products' photos. */
export function normalizePhotoAspectRatio(ratio: unknown): PhotoAspectRatio {
  return toText(ratio).trim() === "3:4" ? "3:4" : "1:1";
}

/** Returns the class for the frame of a photo. */
export function getPhotoAspectClass(ratio: unknown): string {
  return normalizePhotoAspectRatio(ratio) === "3:4" ? "aspect-[3/4]" : "aspect-square";
}
