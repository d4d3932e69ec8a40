import { ChevronLeft, ChevronRight, Maximize2 } from "lucide-react";
import { type CSSProperties, type ReactNode, type RefObject, useEffect, useRef, useState } from "react";
import { CatalogWatermarkOverlay } from "../../inventory/media/watermark/CatalogWatermarkOverlay";
import { needsWatermarkOverlay } from "../../inventory/media/watermark/watermarkPlacement";
import type { PhotoAspectRatio } from "../../ui/images/logoFrame";
import { useIsRoomyScreen } from "../../ui/useIsWideScreen";
import { ImageLoadingOverlay } from "./ImageLoadingOverlay";
import { PhotoButton } from "./PhotoButton";
import { PhotoThumbnail } from "./PhotoThumbnail";
import { ProgressiveImage } from "./ProgressiveImage";
import { useFrameGestures } from "./useFrameGestures";

export interface ProductPhotoGalleryProps {
  images: readonly string[];
  /** The thumbnails, in the same order. */
  previewImages?: readonly string[];
  photoIndex: number;
  /** The frame's width divided by its height. */
  frameRatio: number;
  /** True if the frame fills the available height on a wide screen, whatever its ratio. */
  fillsPlace?: boolean;
  /** The position of the thumbnails. "left" only applies to wide screens. */
  thumbnailPosition?: "bottom" | "left";
  photoAspectRatio?: PhotoAspectRatio;
  className?: string;
  /** An element over the photo, shown while the product is on offer. */
  badge?: ReactNode;
  watermarkSettings?: unknown;
  onMovePhoto: (step: 1 | -1) => void;
  onPhotoIndexChange: (index: number) => void;
  /** Receives the photo's width divided by its height, as soon as the photo or its thumbnail has loaded. */
  onImageMeasure?: (ratio: number) => void;
  /** Opens the photo in full screen. */
  onEnlarge: () => void;
}

/** Limits the ratio, because a very tall or wide photo would leave no room for anything else. */
const limitRatio = (ratio: number) => Math.min(3.5, Math.max(0.3, ratio));

/** Shows a product's photos, one at a time. The parent decides which one. */
export function ProductPhotoGallery(props: ProductPhotoGalleryProps) {
  const { images, previewImages = [], photoIndex, thumbnailPosition = "bottom", className = "" } = props;
  const [hasControls, setHasControls] = useState(true);
  const isAtLeft = thumbnailPosition === "left";
  return (
    <div className={`flex min-w-0 flex-col gap-3 ${isAtLeft ? "lg:flex-row lg:items-start" : ""} ${className}`}>
      <PhotoFrame
        {...props}
        frameRatio={limitRatio(props.frameRatio)}
        hasControls={hasControls}
        onControlsChange={setHasControls}
      />
      {images.length > 1 && (
        <Thumbnails
          {...props}
          photos={images.map((src, index) => previewImages[index] || src)}
          photoIndex={photoIndex}
          className={
            isAtLeft ? "lg:order-first lg:max-h-[42rem] lg:w-[4.75rem] lg:shrink-0 lg:flex-col" : "px-4 lg:pb-3"
          }
          onPhotoIndexChange={(index) => {
            setHasControls(true);
            props.onPhotoIndexChange(index);
          }}
        />
      )}
    </div>
  );
}

interface PhotoFrameProps extends ProductPhotoGalleryProps {
  hasControls: boolean;
  onControlsChange: (areShown: boolean) => void;
}

function PhotoFrame(props: PhotoFrameProps) {
  const { images, photoIndex, frameRatio, fillsPlace = false, hasControls, onControlsChange, onEnlarge } = props;
  const frame = useRef<HTMLDivElement>(null);
  const isRoomy = useIsRoomyScreen();
  const src = images[photoIndex] ?? "";
  const takeGestureClick = useFrameGestures(frame, {
    onSpread: () => src && onEnlarge(),
    onTurn: (step) => {
      if (images.length < 2) return;
      // On a small screen, the controls are hidden after turning, so that the next photo is fully visible.
      onControlsChange(isRoomy);
      props.onMovePhoto(step);
    },
  });
  return (
    <div
      ref={frame}
      className={`relative mx-auto aspect-(--photo-ratio) w-full max-w-[calc(60dvh*var(--photo-ratio))] touch-pan-y overflow-hidden bg-surface-2 ${fillsPlace ? "lg:aspect-auto lg:min-h-0 lg:max-w-none lg:flex-1" : "lg:mx-0 lg:max-w-[calc(42rem*var(--photo-ratio))]"}`}
      style={{ "--photo-ratio": frameRatio } as CSSProperties}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the buttons over the photo do the same */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: they do */}
      <div
        onClick={() => takeGestureClick() || onControlsChange(!hasControls)}
        onDoubleClick={() => src && onEnlarge()}
        className="absolute inset-0 grid place-items-center"
        style={{ containerType: "size" }}
      >
        <Photo key={src} {...props} src={src} />
      </div>
      {hasControls && images.length > 1 && (
        <>
          <PhotoButton
            icon={ChevronLeft}
            label="Imagen anterior"
            onClick={() => props.onMovePhoto(-1)}
            className="left-3"
          />
          <PhotoButton
            icon={ChevronRight}
            label="Imagen siguiente"
            onClick={() => props.onMovePhoto(1)}
            className="right-3"
          />
        </>
      )}
      {src && (
        <PhotoButton
          icon={Maximize2}
          label="Ver imagen en pantalla completa"
          title="Ver imagen completa"
          onClick={onEnlarge}
          className="top-auto! right-3 bottom-3 translate-y-0!"
        />
      )}
    </div>
  );
}

/**
 * Shows the photo as large as it fits into the frame. Its element isn't larger than the photo itself, so that the
 * watermark lies on the photo.
 */
function Photo({ src, ...props }: ProductPhotoGalleryProps & { src: string }) {
  const { previewImages = [], photoIndex, frameRatio, badge, watermarkSettings, onImageMeasure } = props;
  const [isLoaded, setIsLoaded] = useState(false);
  const previewSrc = previewImages[photoIndex];
  const isSeen = isLoaded || !src || Boolean(previewSrc);
  return (
    <>
      <div className="relative" style={{ width: `min(100cqw, ${frameRatio * 100}cqh)`, aspectRatio: frameRatio }}>
        <ProgressiveImage
          src={src}
          previewSrc={previewSrc}
          alt={props.images.length > 1 ? `Imagen ${photoIndex + 1} de ${props.images.length}` : "Imagen del producto"}
          loading="eager"
          fetchPriority="high"
          iconSize={44}
          onContextMenu={(event) => needsWatermarkOverlay(watermarkSettings) && event.preventDefault()}
          // The thumbnail has the same shape. Measuring it prevents the page from moving when the photo arrives.
          onLoad={({ currentTarget: { naturalWidth, naturalHeight } }) => {
            if (naturalWidth > 0 && naturalHeight > 0) onImageMeasure?.(naturalWidth / naturalHeight);
          }}
          onFinalLoad={() => setIsLoaded(true)}
          onFinalError={() => setIsLoaded(true)}
          className={`size-full object-contain transition duration-500 motion-reduce:transition-none ${isSeen ? "" : "scale-[0.985] opacity-0"}`}
        />
        {src && <CatalogWatermarkOverlay settings={watermarkSettings} />}
        {badge}
      </div>
      {src && !isLoaded && <ImageLoadingOverlay />}
    </>
  );
}

interface ThumbnailsProps
  extends Pick<
    ProductPhotoGalleryProps,
    "photoIndex" | "photoAspectRatio" | "watermarkSettings" | "onPhotoIndexChange"
  > {
  photos: readonly string[];
  className: string;
}

function Thumbnails({ photos, photoIndex, className, onPhotoIndexChange, ...photo }: ThumbnailsProps) {
  const row = useRef<HTMLUListElement>(null);
  useShownThumbnail(row, photoIndex);
  return (
    <ul
      ref={row}
      className={`relative flex gap-2 overflow-auto overscroll-contain p-1 [scrollbar-width:none] ${className}`}
    >
      {photos.map((src, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a photo is known by its place
        <li key={index} className="shrink-0">
          <PhotoThumbnail
            src={src}
            label={`Ver imagen ${index + 1}`}
            aria-current={index === photoIndex}
            photoAspectRatio={photo.photoAspectRatio}
            watermarkSettings={photo.watermarkSettings}
            onClick={() => onPhotoIndexChange(index)}
            className={`w-16 ${index === photoIndex ? "ring-2 ring-ink" : "ring-1 ring-line"}`}
          />
        </li>
      ))}
    </ul>
  );
}

/** Scrolls the row to the chosen thumbnail. `scrollIntoView` would also scroll the page. */
function useShownThumbnail(row: RefObject<HTMLElement | null>, index: number): void {
  useEffect(() => {
    const list = row.current;
    const shown = list?.children[index];
    if (!list || !(shown instanceof HTMLElement)) return;
    const left = shown.offsetLeft - (list.clientWidth - shown.offsetWidth) / 2;
    const top = shown.offsetTop - (list.clientHeight - shown.offsetHeight) / 2;
    list.scrollTo({ left, top });
  }, [row, index]);
}
