/*
 * Shows one photo at a time over the whole window, with buttons, gestures and zoom. The outer
 * component leaves out photos without an address and keeps the index in range. The middle one
 * works out the next index and reports it to the parent, which owns the index and has to pass it
 * back before another photo appears. The innermost one deals with a single photo's loading and
 * zoom, and reports turning, closing and changes of the controls upwards.
 */
import { ChevronLeft, ChevronRight, X } from "lucide-react";
import { type MouseEvent, useRef, useState } from "react";
import { createPortal } from "react-dom";
import { CatalogWatermarkOverlay } from "../../inventory/media/watermark/CatalogWatermarkOverlay";
import { needsWatermarkOverlay } from "../../inventory/media/watermark/watermarkPlacement";
import { ImageLoadingOverlay } from "./ImageLoadingOverlay";
import { PhotoButton } from "./PhotoButton";
import { ProgressiveImage } from "./ProgressiveImage";
import { isZoomed } from "./photoZoom";
import { useLightboxExits } from "./useLightboxExits";
import { usePhotoZoom } from "./usePhotoZoom";

interface PublicImageLightboxProps {
  images: readonly string[];
  /** The thumbnails, in the same order. */
  previewImages?: readonly string[];
  /** The index of the photo that is shown. Null while the window is closed. */
  index: number | null;
  onIndexChange: (index: number) => void;
  onClose: () => void;
  zIndex?: number;
  /** The settings of the store's watermark, for photos that don't contain it yet. */
  watermarkSettings?: unknown;
}

/** Shows a store's photos in full screen, one at a time, and allows zooming in. */
export function PublicImageLightbox({ images, previewImages = [], index, ...lightbox }: PublicImageLightboxProps) {
  // Each photo is paired with its thumbnail before the empty addresses are removed, since
  // filtering first would shift the places. From the images a, empty, c and the thumbnails 1, 2,
  // 3, the pairs a-1 and c-3 remain.
  const photos = images.map((src, place) => ({ src, preview: previewImages[place] })).filter(({ src }) => src);
  if (index === null || !photos.length) return null;
  // An index outside the list shows the nearest photo: with three photos, 7 becomes 2 and -1
  // becomes 0.
  const shown = Math.min(photos.length - 1, Math.max(0, index));
  // Rendered into the body, the fixed window can't be clipped or moved by the styles of the
  // elements around the caller.
  return createPortal(<OpenLightbox {...lightbox} photos={photos} index={shown} />, document.body);
}

interface Photo {
  src: string;
  /**
   * Undefined if the list of thumbnails is shorter than that of the photos.
   */
  preview: string | undefined;
}

interface OpenLightboxProps extends Omit<PublicImageLightboxProps, "images" | "previewImages"> {
  photos: readonly Photo[];
  index: number;
}

function OpenLightbox({ photos, index, onIndexChange, onClose, zIndex = 800, watermarkSettings }: OpenLightboxProps) {
  // Within this component, this name hides the browser's global window.
  const window = useRef<HTMLDivElement>(null);
  // Kept here and not in the photo, whose state is lost at each turn because of its key. Controls
  // hidden by a swipe therefore stay hidden on the next photo.
  const [hasControls, setHasControls] = useState(true);
  const count = photos.length;
  // The buttons keep the controls visible, while a swipe on the photo passes false to hide them.
  const turn = (step: -1 | 1, keepsControls = true) => {
    // A single photo would only turn to itself, and a swipe would hide its controls for nothing.
    if (count < 2) return;
    setHasControls(keepsControls);
    // Turning wraps around at both ends. Adding the count avoids a negative remainder: from photo
    // 0 of 3, a step of -1 gives (0 - 1 + 3) % 3 = 2.
    onIndexChange((index + step + count) % count);
  };
  // The button and the photo both close through the function returned here, not through onClose
  // directly.
  const close = useLightboxExits(window, { onClose, onTurn: turn });
  const photo = photos[index];
  return (
    <div
      ref={window}
      role="dialog"
      aria-modal="true"
      aria-label="Imagen en pantalla completa"
      tabIndex={-1}
      data-quorvi-public-image-window="true"
      className="fixed inset-0 h-dvh bg-[#000000] outline-none"
      style={{ zIndex }}
    >
      {photo && (
        <LightboxPhoto
          // With its own key, each photo starts without zoom.
          key={index}
          photo={photo}
          name={`Imagen ${index + 1} de ${count}`}
          watermarkSettings={watermarkSettings}
          onTurn={(step) => turn(step, false)}
          onClose={close}
          onControlsChange={setHasControls}
        />
      )}
      {hasControls && (
        <>
          {count > 1 && (
            <>
              <PhotoButton icon={ChevronLeft} label="Imagen anterior" onClick={() => turn(-1)} className="left-3" />
              <PhotoButton icon={ChevronRight} label="Imagen siguiente" onClick={() => turn(1)} className="right-3" />
            </>
          )}
          <PhotoButton
            icon={X}
            label="Cerrar imagen"
            onClick={close}
            className="top-[calc(0.75rem+env(safe-area-inset-top))]! right-[calc(0.75rem+env(safe-area-inset-right))] translate-y-0!"
          />
        </>
      )}
    </div>
  );
}

interface LightboxPhotoProps {
  photo: Photo;
  name: string;
  watermarkSettings: unknown;
  onTurn: (step: -1 | 1) => void;
  onClose: () => void;
  /**
   * Takes a function instead of a value, so that toggling starts from the latest state.
   */
  onControlsChange: (change: (areShown: boolean) => boolean) => void;
}

function LightboxPhoto({ photo, name, watermarkSettings, onTurn, onClose, onControlsChange }: LightboxPhotoProps) {
  const area = useRef<HTMLDivElement>(null);
  // Stays false while only the thumbnail has loaded, so the photo is transparent and the loading
  // overlay visible until the final source is there.
  const [isLoaded, setIsLoaded] = useState(false);
  const hideControls = () => onControlsChange(() => false);
  const { zoom, mouse, toggleCloserLook, takeGestureClick } = usePhotoZoom(area, {
    onZoom: hideControls,
    onTurn,
    onClose,
  });
  const handleClick = ({ target, currentTarget }: MouseEvent) => {
    // This has to come first, because the click that ends a gesture would otherwise close the
    // window or toggle the controls.
    if (takeGestureClick()) return;
    // The area itself is the target only when the press lands beside the photo. The loading
    // overlay lets presses through, so it doesn't change this.
    if (target === currentTarget) onClose();
    else onControlsChange((areShown) => !areShown);
  };
  // Also used for a failed photo, as the loading overlay would otherwise stay over the placeholder
  // forever.
  const finish = () => setIsLoaded(true);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: all that a press does here, the keys and buttons beside it do too
    // biome-ignore lint/a11y/useKeyWithClickEvents: they do
    <div
      ref={area}
      onClick={handleClick}
      onContextMenu={(event) => needsWatermarkOverlay(watermarkSettings) && event.preventDefault()}
      className="grid size-full touch-none select-none place-items-center overflow-hidden"
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: to look closer is for the eye alone */}
      <div
        {...mouse}
        data-watermark-image-plane="true"
        onDoubleClick={toggleCloserLook}
        className={`relative ${isZoomed(zoom) ? "cursor-grab active:cursor-grabbing" : "transition-transform duration-160 motion-reduce:transition-none"}`}
        style={{ transform: `translate(${zoom.x}px, ${zoom.y}px) scale(${zoom.scale})` }}
      >
        <ProgressiveImage
          src={photo.src}
          previewSrc={photo.preview}
          alt={name}
          loading="eager"
          fetchPriority="high"
          iconSize={48}
          fallbackClassName="p-12 text-[#ffffff]/45"
          onFinalLoad={finish}
          onFinalError={finish}
          className={`max-h-dvh max-w-full object-contain transition-opacity duration-300 motion-reduce:transition-none ${isLoaded ? "" : "opacity-0"}`}
        />
        <CatalogWatermarkOverlay settings={watermarkSettings} variant="fullscreen" />
      </div>
      {!isLoaded && <ImageLoadingOverlay dark />}
    </div>
  );
}
