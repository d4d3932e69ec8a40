import { Image } from "lucide-react";
import { useState } from "react";

interface ListingThumbnailProps {
  src: string;
  /** Classes for the size. */
  className: string;
}

/** Shows a listing's picture from the marketplace, without telling it where the picture is displayed. */
export function ListingThumbnail({ src, className }: ListingThumbnailProps) {
  const [failedSrc, setFailedSrc] = useState("");
  return (
    <span
      className={`grid shrink-0 place-items-center overflow-hidden rounded-control border border-line bg-surface-2 text-muted ${className}`}
    >
      {src && src !== failedSrc ? (
        <img
          src={src}
          alt=""
          loading="lazy"
          decoding="async"
          referrerPolicy="no-referrer"
          className="size-full object-cover"
          onError={() => setFailedSrc(src)}
        />
      ) : (
        <Image size={20} strokeWidth={1.6} aria-hidden />
      )}
    </span>
  );
}
