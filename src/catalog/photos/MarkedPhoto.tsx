import type { MouseEvent, ReactNode } from "react";
import { CatalogWatermarkOverlay } from "../../inventory/media/watermark/CatalogWatermarkOverlay";
import { needsWatermarkOverlay } from "../../inventory/media/watermark/watermarkPlacement";
import { ProgressiveImage } from "./ProgressiveImage";

export interface MarkedPhotoProps {
  src: string;
  /** The text for screen readers. Empty if the name is shown beside the photo. */
  alt?: string;
  /** True if the photo is visible as soon as the page is loaded. */
  priority?: boolean;
  /** The settings of the store's watermark. Without them, the photo has none. */
  watermarkSettings?: unknown;
  variant?: "default" | "compact";
  iconSize?: number;
  /** The classes of the frame, which have to include its shape. */
  className?: string;
  photoClassName?: string;
  /** Elements that lie over the photo. */
  children?: ReactNode;
}

const prevent = (event: MouseEvent) => event.preventDefault();

/**
 * Shows a photo with its store's watermark. If the watermark isn't part of the file, the menu for saving the photo is
 * disabled.
 */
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
        // The photo is its own preview, so that it is drawn while it loads.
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
