import { toText } from "../../core/rules/text";
import { parseAddress } from "../../core/settings/storeAddresses";
import type { CatalogImportReviewItem } from "./importResult";

const INLINE_PICTURE = /^data:image\/(jpe?g|png|webp);base64,/i;

/**
 * Returns whether the picture can be shown and copied, because it comes from the web or is part of the import itself.
 */
export function isUsableImageReference(reference: unknown): reference is string {
  const text = toText(reference).trim();
  return INLINE_PICTURE.test(text) || /^https?:$/.test(parseAddress(text)?.protocol ?? "");
}

const SIZE_PARAMETERS = ["width", "height", "w", "h", "quality", "q", "fit", "crop"];

/** Returns a key that is the same for all sizes in which a site offers a picture. */
export function imageDedupKey(reference: unknown): string {
  const text = toText(reference).trim();
  const address = /^data:image\//i.test(text) ? null : parseAddress(text);
  if (!address) return text;
  address.hash = "";
  for (const name of SIZE_PARAMETERS) address.searchParams.delete(name);
  address.pathname = address.pathname.replace(/=[whs]\d+(-[a-z\d-]+)*$/i, "");
  return address.href;
}

interface Pictured {
  image?: string;
  images?: readonly string[];
}

/** Lists each picture once. Those in `images` come before the single `image`. */
export function listImageReferences({ images = [], image }: Pictured): string[] {
  const references = [...images, image].map((reference) => toText(reference).trim());
  return [...new Set(references.filter(Boolean))];
}

/** Lists an item's own pictures, then those of its variants. Each appears once, whatever its size. */
export function collectItemImages(item: Pictured & Pick<CatalogImportReviewItem, "variants">, limit = 25): string[] {
  const byKey = new Map<string, string>();
  for (const reference of [item, ...item.variants].flatMap(listImageReferences)) {
    const key = imageDedupKey(reference);
    if (isUsableImageReference(reference) && !byKey.has(key)) byKey.set(key, reference);
  }
  return [...byKey.values()].slice(0, Math.max(1, Number.isFinite(limit) ? limit : 25));
}

/** A picture that appears with several products. Most likely it is a button, a banner or the shop's sign. */
export interface RepeatedImage {
  key: string;
  /** The address of the picture, as it was first found. */
  image: string;
  productIds: string[];
  count: number;
}

/** Lists the repeated pictures, most frequent first. */
export function findRepeatedImages(items: readonly CatalogImportReviewItem[], minimum = 3): RepeatedImage[] {
  const groups = new Map<string, Omit<RepeatedImage, "count">>();
  for (const item of items) {
    for (const image of collectItemImages(item)) {
      const key = imageDedupKey(image);
      const group = groups.get(key) ?? { key, image, productIds: [] };
      group.productIds.push(item.importId || item.sourceKey || item.name || String(group.productIds.length));
      groups.set(key, group);
    }
  }
  const least = Math.max(2, Number.isFinite(minimum) ? minimum : 3);
  return [...groups.values()]
    .filter(({ productIds }) => productIds.length >= least)
    .map((group) => ({ ...group, count: group.productIds.length }))
    .sort((one, other) => other.count - one.count || one.key.localeCompare(other.key));
}

/** Removes pictures, in all their sizes, from every product and from its variants and add-ons. */
export function removeImagesByKey(
  items: CatalogImportReviewItem[],
  keys: readonly string[],
): CatalogImportReviewItem[] {
  const unwanted = new Set(keys.filter(Boolean));
  if (unwanted.size === 0) return items;
  const clean = <Part extends Pictured>(part: Part): Part => {
    const images = listImageReferences(part).filter((image) => !unwanted.has(imageDedupKey(image)));
    return { ...part, images, image: images[0] ?? "" };
  };
  return items.map((item) => ({
    ...clean(item),
    variants: item.variants.map(clean),
    addons: item.addons.map(clean),
  }));
}
