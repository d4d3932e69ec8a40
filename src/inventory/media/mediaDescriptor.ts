import { isWebAddress } from "../../core/native/fileContents";
import { findPhotoFile, getThumbnailUrl } from "../../goods/model/productPhotos";
import type { InventoryProduct } from "../../goods/model/productRecord";

/** Small ones for lists and cards, large ones to look at a product and to edit its photos. */
export type MediaCopyType = "thumb" | "detail";

/** Names one photo of one product among the copies on the device. */
export interface InventoryMediaDescriptor {
  storeId: string;
  productId: string;
  imageIndex: number;
  /** The photo's address, or that of its small copy in the cloud. */
  url: string;
  /** The file at that address; empty when it isn't noted. */
  path: string;
  /** When these photos were chosen: others at the same place are other photos. */
  updatedAt: string;
}

/** A product, or what was made of it, such as a row of the cart. */
export type PhotographedProduct = Partial<
  Pick<InventoryProduct, "id" | "storeId" | "image" | "images" | "inventoryMediaStorage">
>;

/** Null for a photo that lies in the record itself: it needs no copy. */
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

/** The 32-bit FNV-1a of its characters. Stored copies are found by it. */
function hashText(text: string): string {
  let hash = 0x811c9dc5;
  for (let index = 0; index < text.length; index++) {
    hash = Math.imul(hash ^ text.charCodeAt(index), 0x01000193);
  }
  return (hash >>> 0).toString(36);
}
