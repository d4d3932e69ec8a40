import type { MouseEvent, ReactNode } from "react";
import { CatalogWatermarkOverlay } from "../../inventory/media/watermark/CatalogWatermarkOverlay";
import { needsWatermarkOverlay } from "../../inventory/media/watermark/watermarkPlacement";
import { ProgressiveImage } from "./ProgressiveImage";

export interface MarkedPhotoProps {
  src: string;
  /** Empty where the name stands beside it. */
  alt?: string;
  /** In sight as soon as the page is there. */
  priority?: boolean;
  /** Without them the photo has no mark. */
  watermarkSettings?: unknown;
  variant?: "default" | "compact";
  iconSize?: number;
  /** Of the frame: its shape, at least. */
  className?: string;
  photoClassName?: string;
  /** What lies over the photo. */
  children?: ReactNode;
}

const prevent = (event: MouseEvent) => event.preventDefault();

/** A photo with its store's mark. While the mark isn't part of the photo, nobody takes the photo without it. */
export function MarkedPhoto(props: MarkedPhotoProps) {
  const { src, alt = "", priority = false, watermarkSettings, variant, iconSize, children } = props;
  const { className = "", photoClassName = "" } = props;
  const isProtected = needsWatermarkOverlay(watermarkSettings);
  return (
    <span
      className={`relative block overflow-hidden bg-surface-2 ${isProtected ? "select-none [-webkit-touch-callout:none]" : ""} ${className}`}
    >
      <ProgressiveImage
        src={src}
        // Nothing is gained by waiting for the whole photo: it is drawn as it comes.
        previewSrc={src}
        alt={alt}
        loading={priority ? "eager" : "lazy"}
        fetchPriority={priority ? "high" : "auto"}
        deferRemotePreload
        onContextMenu={isProtected ? prevent : undefined}
        iconSize={iconSize}
        className={`size-full object-cover ${photoClassName}`}
      />
      {src && <CatalogWatermarkOverlay settings={watermarkSettings} variant={variant} />}
      {children}
    </span>
  );
}
