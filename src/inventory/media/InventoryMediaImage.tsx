import { Package } from "lucide-react";
import type { ImgHTMLAttributes } from "react";
import { listProductMediaUrls } from "../model/productPhotos";
import {
  getInventoryMediaDescriptor,
  getMediaCacheKey,
  type InventoryMediaDescriptor,
  type MediaCopyType,
  type PhotographedProduct,
} from "./mediaDescriptor";
import { usePhotoSource } from "./usePhotoSource";

interface InventoryMediaImageProps extends Pick<ImgHTMLAttributes<HTMLImageElement>, "loading" | "fetchPriority"> {
  /** Or what was made of one: a row of the cart, a component. */
  product: PhotographedProduct;
  /** Which of its photos, and its place among them. Without it, the first. */
  src?: string;
  imageIndex?: number;
  /** "detail" for a photo that somebody looks at closely. */
  mode?: "thumbnail" | "detail";
  /** The frame's size and shape. */
  className?: string;
  iconSize?: number;
  /** Empty beside the product's name, which says all that a text of its own could. */
  alt?: string;
}

/** A photo of a product, with or without a network; an empty parcel until there is one. */
export function InventoryMediaImage(props: InventoryMediaImageProps) {
  const { product, imageIndex = 0, mode = "thumbnail", className = "", iconSize = 32, ...picture } = props;
  const isThumbnail = mode === "thumbnail";
  const src = props.src ?? listProductMediaUrls(product, { preferThumbnail: isThumbnail })[0] ?? "";
  const photo = getInventoryMediaDescriptor(product, imageIndex, src);
  const type = isThumbnail ? "thumb" : "detail";
  return (
    <span className={`grid shrink-0 place-items-center overflow-hidden rounded-control bg-surface-2 ${className}`}>
      {photo ? (
        <StoredPhoto {...picture} key={getMediaCacheKey(photo, type)} photo={photo} type={type} iconSize={iconSize} />
      ) : (
        <Picture {...picture} src={src} iconSize={iconSize} />
      )}
    </span>
  );
}

interface PictureProps extends ImgHTMLAttributes<HTMLImageElement> {
  iconSize: number;
}

function StoredPhoto({
  photo,
  type,
  ...picture
}: PictureProps & { photo: InventoryMediaDescriptor; type: MediaCopyType }) {
  return <Picture {...picture} {...usePhotoSource(photo, type)} />;
}

function Picture({ src, alt = "", iconSize, ...picture }: PictureProps) {
  if (!src) return <Package size={iconSize} strokeWidth={1.4} aria-hidden className="text-muted opacity-60" />;
  return (
    <img
      loading="lazy"
      decoding="async"
      draggable={false}
      {...picture}
      src={src}
      alt={alt}
      className="size-full object-cover"
    />
  );
}
