import { isWebAddress } from "../../../core/native/fileContents";
import { PHOTO_LIMITS } from "../../../goods/model/photoLimits";
import { findPhotoFile, listPhotos } from "../../../goods/model/productPhotos";
import type { InventoryMediaRef, InventoryProduct, ProductPatch } from "../../../goods/model/productRecord";

interface MergedPhotos {
  photos: string[];
  addedCount: number;
  duplicateCount: number;
  /** The number of new photos for which there was no room. */
  skippedCount: number;
}

/** Adds photos that the product doesn't have yet to the end of its own, as far as there is room. */
export function mergeImageLists(
  current: readonly string[],
  source: readonly string[],
  maximum = Number.POSITIVE_INFINITY,
): MergedPhotos {
  const present = new Set(current.map((photo) => photo.trim()));
  const fresh = [...new Set(source.map((photo) => photo.trim()))].filter((photo) => photo && !present.has(photo));
  const added = fresh.slice(0, Math.max(0, maximum - current.length));
  return {
    photos: [...current, ...added],
    addedCount: added.length,
    duplicateCount: source.length - fresh.length,
    skippedCount: fresh.length - added.length,
  };
}

/** Returns why a product can't take photos from others any more. Empty while it can. */
export function explainFullPhotos(photoCount: number): string {
  const limit = PHOTO_LIMITS.product;
  return photoCount < limit ? "" : `Ya hay ${limit} fotos, que es el límite. Elimina una para añadir otra.`;
}

export function describeImportedPhotos(count: number, restaurantMode: boolean): string {
  if (count === 0) return "Las fotos seleccionadas ya están añadidas.";
  const origin = restaurantMode ? "otro plato" : "otro producto";
  return `${count} ${count === 1 ? "foto añadida" : "fotos añadidas"} desde ${origin}.`;
}

/**
 * Adds the files of photos that were copied from another product. Without their small copies, every list would load the
 * large ones.
 */
export function adoptPhotoFiles(product: InventoryProduct, inventory: readonly InventoryProduct[]): ProductPatch {
  const adopted = listPhotos(product).flatMap((photo, index): InventoryMediaRef[] => {
    if (!isWebAddress(photo) || findPhotoFile(product, photo)) return [];
    const origin = inventory.find((other) => findPhotoFile(other, photo));
    const file = origin && findPhotoFile(origin, photo);
    return file ? [{ ...file, scope: "product", ownerId: "main", index }] : [];
  });
  if (!adopted.length) return {};
  const { updatedAt, inventoryMediaStorage } = product;
  const refs = [...(inventoryMediaStorage?.refs ?? []), ...adopted];
  return { inventoryMediaStorage: { version: 1, provider: "firebase_storage", updatedAt, refs } };
}
