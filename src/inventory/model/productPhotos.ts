import type { InventoryProduct } from "./productRecord";

interface PhotographedItem {
  image?: string;
  images?: readonly string[];
}

/** In their order. Old records have a single one. */
export function listPhotos({ image, images }: PhotographedItem): string[] {
  const photos = images?.length ? images : [image];
  return photos.filter((photo): photo is string => Boolean(photo));
}

/**
 * A product's photos, with the small copy of the first before them: a list of hundreds is drawn from those. An empty list
 * says that somebody has taken them away, though their files are still noted.
 */
export function listProductMediaUrls(product: Pick<InventoryProduct, "image" | "images" | "inventoryMediaStorage">) {
  const stored = (product.inventoryMediaStorage?.refs ?? []).filter(({ scope }) => scope === "product");
  const photos = listPhotos(product);
  const urls =
    photos.length || product.images ? photos : stored.toSorted((a, b) => a.index - b.index).map(({ url }) => url);
  const [first = ""] = urls;
  const thumbnail = getInventoryThumbnailUrl(product, first);
  return thumbnail === first ? urls : [thumbnail, ...urls];
}

/** The photo's small copy, or the photo itself: one that was just chosen gets its copy on its way to the cloud. */
export function getInventoryThumbnailUrl(
  { inventoryMediaStorage }: Pick<InventoryProduct, "inventoryMediaStorage">,
  photo: string,
): string {
  return inventoryMediaStorage?.refs?.find(({ url }) => url === photo)?.thumbUrl || photo;
}
