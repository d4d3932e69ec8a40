import { firstText } from "../../core/rules/text";
import type { InventoryMediaRef, InventoryProduct } from "./productRecord";

interface PhotographedItem {
  image?: string;
  images?: readonly string[];
}

/** The photos in their order. Old records have a single one. */
export function listPhotos({ image, images }: PhotographedItem): string[] {
  const photos = images?.length ? images : [image];
  return photos.filter((photo): photo is string => Boolean(photo));
}

type StoredPhotos = Pick<InventoryProduct, "inventoryMediaStorage">;

/**
 * A product's photos, with the small copy of the first before them where thumbnails are preferred: a list of hundreds is
 * drawn from those. An empty list says that somebody has taken them away, though their files are still noted.
 */
export function listProductMediaUrls(
  product: PhotographedItem & StoredPhotos,
  { preferThumbnail = true } = {},
): string[] {
  const stored = (product.inventoryMediaStorage?.refs ?? []).filter(({ scope = "product" }) => scope === "product");
  const photos = listPhotos(product);
  const urls = photos.length || product.images ? photos : stored.toSorted((a, b) => a.index - b.index).map(getPhotoUrl);
  const [first = ""] = urls;
  const thumbnail = getInventoryThumbnailUrl(product, first);
  return !preferThumbnail || thumbnail === first ? urls : [thumbnail, ...urls];
}

export function getPhotoUrl({ url, downloadUrl }: InventoryMediaRef): string {
  return firstText(url, downloadUrl);
}

export function getThumbnailUrl({ thumbUrl, thumbnailUrl, previewUrl }: InventoryMediaRef): string {
  return firstText(thumbUrl, thumbnailUrl, previewUrl);
}

/** The stored file whose address, or whose small copy's address, is given. */
export function findPhotoFile({ inventoryMediaStorage }: StoredPhotos, address: string): InventoryMediaRef | undefined {
  return inventoryMediaStorage?.refs?.find((ref) => [getPhotoUrl(ref), getThumbnailUrl(ref)].includes(address));
}

/** The photo's small copy, or the photo itself: one that was just chosen gets its copy on its way to the cloud. */
export function getInventoryThumbnailUrl(product: StoredPhotos, photo: string): string {
  const file = photo && findPhotoFile(product, photo);
  return (file && getThumbnailUrl(file)) || photo;
}
