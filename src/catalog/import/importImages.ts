import { toText } from "../../core/rules/text";
import { parseAddress } from "../../core/settings/storeAddresses";
import type { CatalogImportReviewItem } from "./importResult";

const INLINE_PICTURE = /^data:image\/(jpe?g|png|webp);base64,/i;

/** Whether the picture can be shown and copied: from the web, or as part of the import itself. */
export function isUsableImageReference(reference: unknown): reference is string {
  const text = toText(reference).trim();
  return INLINE_PICTURE.test(text) || /^https?:$/.test(parseAddress(text)?.protocol ?? "");
}

const SIZE_PARAMETERS = ["width", "height", "w", "h", "quality", "q", "fit", "crop"];

/** The same for a picture in all sizes that its site offers. */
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

/** Each once, the list before the single one. */
export function listImageReferences({ images = [], image }: Pictured): string[] {
  const references = [...images, image].map((reference) => toText(reference).trim());
  return [...new Set(references.filter(Boolean))];
}

/** An item's own pictures, then those of its variants, each once whatever its size. */
export function collectItemImages(item: Pictured & Pick<CatalogImportReviewItem, "variants">, limit = 25): string[] {
  const byKey = new Map<string, string>();
  for (const reference of [item, ...item.variants].flatMap(listImageReferences)) {
    const key = imageDedupKey(reference);
    if (isUsableImageReference(reference) && !byKey.has(key)) byKey.set(key, reference);
  }
  return [...byKey.values()].slice(0, Math.max(1, Number.isFinite(limit) ? limit : 25));
}
