/*
 * Wraps a compact marked photo in a button, which carries the only text for screen readers because
 * the photo's own alt stays empty.
 */
import type { ComponentProps } from "react";
import type { PhotoAspectRatio } from "../../ui/images/logoFrame";
import { getPhotoAspectClass } from "../displayStyle";
import { MarkedPhoto } from "./MarkedPhoto";

interface PhotoThumbnailProps extends ComponentProps<"button"> {
  src: string;
  /** Describes the button for screen readers. */
  label: string;
  photoAspectRatio?: PhotoAspectRatio;
  watermarkSettings?: unknown;
}

/** A small photo that is a button. */
export function PhotoThumbnail(props: PhotoThumbnailProps) {
  // The remaining attributes, such as onClick and aria-current, go to the button. They are spread
  // first, so they can't replace its type or label.
  const { src, label, photoAspectRatio, watermarkSettings, className = "", ...button } = props;
  return (
    <button
      {...button}
      type="button"
      aria-label={label}
      className={`block shrink-0 overflow-hidden rounded-control ${className}`}
    >
      <MarkedPhoto
        src={src}
        iconSize={20}
        variant="compact"
        watermarkSettings={watermarkSettings}
        className={`w-full ${getPhotoAspectClass(photoAspectRatio)}`}
      />
    </button>
  );
}
