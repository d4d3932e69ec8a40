/*
 * Shows the first picture of a sold line that hasn't failed to load, or an icon once none is left.
 * Candidates come in order of preference; a load error adds the shown address to the failed ones,
 * so the next render picks another, and a loaded picture's shape sets the width of the box.
 */
import { ImageIcon } from "lucide-react";
import { useState } from "react";
import type { Fields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { getOrderItemImageCandidates, getThumbnailEdgeLength, getThumbnailWidthRatio, pickImage } from "./itemImages";

interface OrderItemThumbnailProps {
  item: Fields;
  inventoryProduct?: InventoryProduct;
  /** The height in `rem`. */
  edgeLength?: number;
}

/** A picture of what was sold: the first that loads. */
export function OrderItemThumbnail({ item, inventoryProduct, edgeLength }: OrderItemThumbnailProps) {
  // With a.jpg and b.jpg as candidates, an error on a.jpg makes this [a.jpg] and b.jpg is tried
  // next.
  const [failed, setFailed] = useState<readonly string[]>([]);
  // 1 keeps the box square until something loads; a 300 by 400 picture narrows it to 0.75 of its
  // height.
  const [widthRatio, setWidthRatio] = useState(1);
  const image = pickImage(getOrderItemImageCandidates(item, inventoryProduct), failed);
  const edge = getThumbnailEdgeLength(edgeLength);
  return (
    <span
      className="grid shrink-0 place-items-center overflow-hidden rounded-control border border-line bg-surface-2 text-muted transition-[width] duration-150 motion-reduce:transition-none"
      style={{ height: `${edge}rem`, width: `${edge * widthRatio}rem` }}
    >
      {image ? (
        <img
          src={image}
          alt={toText(item.name) || "Producto"}
          loading="lazy"
          decoding="async"
          className="size-full object-contain"
          onLoad={({ currentTarget }) => setWidthRatio(getThumbnailWidthRatio(currentTarget))}
          onError={() => setFailed([...failed, image])}
        />
      ) : (
        <ImageIcon size={18} strokeWidth={1.8} aria-hidden />
      )}
    </span>
  );
}
