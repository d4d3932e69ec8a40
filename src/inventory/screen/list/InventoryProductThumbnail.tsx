import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { InventoryItemView } from "./itemView";

interface ThumbnailProps extends Pick<InventoryItemView, "item" | "photoAspectRatio"> {
  /** Its height; the width follows from the store's format. */
  className: string;
}

/** Beside the product's name, which says all that a text of its own could. */
export function InventoryProductThumbnail({ item, photoAspectRatio, className }: ThumbnailProps) {
  return (
    <InventoryMediaImage
      product={item}
      iconSize={28}
      className={`${photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square"} ${className}`}
    />
  );
}
