import { Package } from "lucide-react";
import { type ImgHTMLAttributes, type ReactNode, useEffect, useState } from "react";
import { getInventoryThumbnailUrl, listProductMediaUrls } from "../../goods/model/productPhotos";
import {
  getInventoryMediaDescriptor,
  getMediaCacheKey,
  type InventoryMediaDescriptor,
  type MediaCopyType,
  type PhotographedProduct,
} from "./mediaDescriptor";
import { usePhotoSource } from "./usePhotoSource";

type PictureProps = Pick<ImgHTMLAttributes<HTMLImageElement>, "loading" | "fetchPriority" | "alt">;

interface InventoryMediaImageProps extends PictureProps {
  /** The product, or something that was made of one, such as a row of the cart or a component. */
  product: PhotographedProduct;
  /** The photo's address, and its position among the product's photos. If missing, the first photo is shown. */
  src?: string;
  imageIndex?: number;
  /** "detail" for a photo that somebody looks at closely. */
  mode?: "thumbnail" | "detail";
  /** The frame's size and shape. */
  className?: string;
  iconSize?: number;
}

/** Shows a photo of a product, with or without a network. Until there is one, it shows a parcel. */
export function InventoryMediaImage(props: InventoryMediaImageProps) {
  const { product, imageIndex = 0, mode = "thumbnail", className = "", iconSize = 32, src, ...picture } = props;
  const isDetail = mode === "detail";
  const type = isDetail ? "detail" : "thumb";
  const shown = src ?? listProductMediaUrls(product, { preferThumbnail: !isDetail })[0] ?? "";
  const photo = getInventoryMediaDescriptor(product, imageIndex, shown);
  const parcel = <Package size={iconSize} strokeWidth={1.4} aria-hidden className="text-muted opacity-60" />;
  // The small copy lies beneath the large photo, because it appears sooner and is often available without a network.
  const small = isDetail && getInventoryMediaDescriptor(product, imageIndex, getInventoryThumbnailUrl(product, shown));
  return (
    <span
      className={`grid shrink-0 place-items-center overflow-hidden rounded-control bg-surface-2 *:[grid-area:1/1] ${className}`}
    >
      {small && <StoredPhoto key={getMediaCacheKey(small, "thumb")} photo={small} type="thumb" meanwhile={parcel} />}
      {photo ? (
        <StoredPhoto
          {...picture}
          key={getMediaCacheKey(photo, type)}
          photo={photo}
          type={type}
          meanwhile={small ? null : parcel}
        />
      ) : (
        <PlainPhoto {...picture} src={shown} meanwhile={parcel} />
      )}
    </span>
  );
}

interface StoredPhotoProps extends PictureProps {
  photo: InventoryMediaDescriptor;
  type: MediaCopyType;
  /** What is shown until there is a picture. */
  meanwhile: ReactNode;
}

function StoredPhoto({ photo, type, ...picture }: StoredPhotoProps) {
  return <Picture {...picture} {...usePhotoSource(photo, type)} />;
}

/** Shows a photo that is stored in its record, or that has no product by which the device could find a copy. */
function PlainPhoto({ src, ...picture }: ShownPictureProps) {
  const [broken, setBroken] = useState<string>();
  useEffect(() => {
    if (!broken) return;
    const tryAgain = () => setBroken(undefined);
    window.addEventListener("online", tryAgain);
    return () => window.removeEventListener("online", tryAgain);
  }, [broken]);
  return <Picture {...picture} src={src === broken ? "" : src} onError={() => setBroken(src)} />;
}

interface ShownPictureProps extends ImgHTMLAttributes<HTMLImageElement> {
  meanwhile: ReactNode;
}

function Picture({ src, alt = "", meanwhile, ...picture }: ShownPictureProps) {
  if (!src) return meanwhile;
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
