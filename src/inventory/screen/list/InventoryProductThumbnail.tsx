import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { InventoryItemView } from "./itemView";

interface ThumbnailProps extends Pick<InventoryItemView, "item" | "photoAspectRatio"> {
  /** The classes for the height. The width follows from the store's photo format. */
  className: string;
}

/** The picture beside the product's name. It has no text of its own, because the name already says everything. */
export function InventoryProductThumbnail({ item, photoAspectRatio, className }: ThumbnailProps) {
  return (
    <InventoryMediaImage
      product={item}
      iconSize={28}
      className={`${photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square"} ${className}`}
    />
  );
}
