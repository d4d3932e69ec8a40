import { isWebAddress } from "../../core/native/fileContents";
import { findPhotoFile, getThumbnailUrl } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";

/**
 * The size of a copy. Small ones are for lists and cards, large ones for looking at a product and editing its photos.
 */
export type MediaCopyType = "thumb" | "detail";

/** The data that identifies a photo among the copies on the device. */
export interface InventoryMediaDescriptor {
  storeId: string;
  productId: string;
  imageIndex: number;
  /** The photo's address, or that of its small copy in the cloud. */
  url: string;
  /** The path of the file at that address. Empty if it isn't noted. */
  path: string;
  /** When the photos were chosen. Another time means that there are other photos in the same places. */
  updatedAt: string;
}

/** A product, or something that was made of one, such as a row of the cart. */
export type PhotographedProduct = Partial<
  Pick<InventoryProduct, "id" | "storeId" | "image" | "images" | "inventoryMediaStorage">
>;

/** Returns null for a photo that is stored in the record itself, since it needs no copy. */
export function getInventoryMediaDescriptor(
  product: PhotographedProduct,
  imageIndex: number,
  url: string,
): InventoryMediaDescriptor | null {
  const { id: productId, storeId, inventoryMediaStorage } = product;
  if (!productId || !storeId || !isWebAddress(url)) return null;
  const file = findPhotoFile(product, url);
  const path = (file && (getThumbnailUrl(file) === url ? file.thumbPath : file.path)) || "";
  return { storeId, productId, imageIndex, url, path, updatedAt: inventoryMediaStorage?.updatedAt ?? "" };
}

export function getMediaCacheKey(descriptor: InventoryMediaDescriptor, type: MediaCopyType): string {
  const { storeId, productId, path, url, updatedAt } = descriptor;
  const names = [storeId, productId, path || url, updatedAt || "static"];
  return ["inventory-media", type, ...names.map(hashText)].join(":");
}

/** Returns the 32-bit FNV-1a hash of a text. Stored copies are found by it. */
function hashText(text: string): string {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  }
  return (hash >>> 0).toString(36);
}
