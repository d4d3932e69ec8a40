import { Package } from "lucide-react";
import { useState } from "react";

/** What a picture is shown of: a product, one of its variants or a row of the cart. */
interface PicturedItem {
  name: string;
  image?: string;
  images?: string[];
}

interface ProductImageProps {
  item: PicturedItem;
  /** The frame's size and shape. */
  className?: string;
  iconSize?: number;
}

/** The first of its pictures that loads; an empty parcel until there is one. */
export function ProductImage({ item, className = "", iconSize = 32 }: ProductImageProps) {
  const [broken, setBroken] = useState<readonly string[]>([]);
  const address = [item.image, ...(item.images ?? [])].find((each) => each && !broken.includes(each));
  return (
    <span className={`grid shrink-0 place-items-center overflow-hidden rounded-control bg-surface-2 ${className}`}>
      {address ? (
        <img
          src={address}
          alt={item.name}
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={() => setBroken([...broken, address])}
          className="size-full object-cover"
        />
      ) : (
        <Package size={iconSize} strokeWidth={1.4} aria-hidden className="text-muted opacity-60" />
      )}
    </span>
  );
}
