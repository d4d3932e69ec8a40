import { InventoryMediaImage } from "../../inventory/media/InventoryMediaImage";
import type { PhotographedProduct } from "../../inventory/media/mediaDescriptor";

/** The older name of `InventoryMediaImage`, for the dialogs that are still being written with it. */
export function ProductImage({ item, ...frame }: { item: PhotographedProduct; className?: string; iconSize?: number }) {
  return <InventoryMediaImage product={item} {...frame} />;
}
