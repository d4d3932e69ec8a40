import { isStoreMediaDataUrl } from "../../core/rules/inlineImages";
import { isRegularProductItem } from "../../goods/model/itemKinds";
import { PHOTO_LIMITS } from "../../goods/model/photoLimits";
import { listPhotos } from "../../goods/model/productPhotos";
import { buildProductForm } from "./openEditor";
import type { ProductEditorInputs } from "./productEditor";
import { buildEdit } from "./saveProduct";

interface FoundPhotos {
  productId: string;
  /** The photos as data URLs. */
  images: readonly string[];
}

/**
 * Adds photos that were found elsewhere to a product of the store, as many as there is room for. Rejects with a message
 * for the person if the product is gone or can't be saved.
 */
export async function mergeProductImages(
  { productId, images }: FoundPhotos,
  inputs: ProductEditorInputs,
): Promise<{ addedCount: number; skippedCount: number }> {
  const { inventory, restaurantMode, queueInventoryProductSync } = inputs;
  const product = inventory.find((item) => item.id === productId && isRegularProductItem(item));
  if (!product) {
    const [kind, place] = restaurantMode ? ["elemento", "Menú"] : ["producto", "Inventario"];
    throw new Error(`El ${kind} coincidente ya no está disponible en ${place}.`);
  }
  const found = [...new Set(images.filter(isStoreMediaDataUrl))];
  const photos = listPhotos(product);
  // Going through the same import again brings the same photos, which aren't added twice.
  const unknown = found.filter((image) => !photos.includes(image));
  const added = unknown.slice(0, Math.max(0, PHOTO_LIMITS.product - photos.length));
  if (added.length > 0) {
    const form = { ...buildProductForm(product, inputs), images: [...photos, ...added] };
    const { queued } = await queueInventoryProductSync(buildEdit(form, product, inputs));
    if (!queued) throw new Error("No se pudo dejar el producto en la cola de sincronización.");
  }
  return { addedCount: added.length, skippedCount: found.length - added.length };
}
