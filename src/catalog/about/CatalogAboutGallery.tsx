/*
 * Shows a block's photos as a row of tiles on broad screens and one at a time on others, with a
 * full-screen view over either. CatalogAboutGallery holds the chosen and the enlarged photo; both
 * layouts only receive an index and report turns and openings back to it. What is viewed in full
 * screen becomes the chosen photo too, so closing that view leaves the gallery at the same place.
 */
import { ChevronLeft, ChevronRight } from "lucide-react";
import { type MouseEvent, useRef, useState } from "react";
import { sanitizeImageSource } from "../../core/rules/safeAddresses";
import { useIsBroadScreen } from "../../ui/useIsWideScreen";
import { PublicImageLightbox } from "../photos/ImageLightbox";
import { ImageLoadingOverlay } from "../photos/ImageLoadingOverlay";
import { PhotoButton } from "../photos/PhotoButton";
import { ProgressiveImage } from "../photos/ProgressiveImage";
import { useFrameGestures } from "../photos/useFrameGestures";
import { type AboutImageBlock, getAboutBlockFrameShape, getAboutBlockImages } from "./aboutBlocks";

const MOST_TILES = 3;

/** Shows buyers the photos of one block on the page about a store. */
export function CatalogAboutGallery({ block }: { block: Partial<AboutImageBlock> }) {
  const [chosen, setChosen] = useState(0);
  // Null while the full-screen view is closed. Kept apart from the chosen photo, because opening a
  // tile doesn't move the row by itself.
  const [enlarged, setEnlarged] = useState<number | null>(null);
  const isBroad = useIsBroadScreen();
  // Addresses that come out empty are dropped before anything is counted, so each index here, in
  // the layouts and in the full-screen view refers to this shortened list.
  const images = getAboutBlockImages({ ...block })
    .map(sanitizeImageSource)
    .filter(Boolean);
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!images.length) return null;

  // The list can get shorter while an old choice is still stored: a choice of 4 with three photos
  // left becomes 2.
  const index = Math.min(chosen, images.length - 1);
  // Adding the length keeps the remainder from going negative: with three photos, a step back from
  // 0 gives (0 - 1 + 3) % 3 = 2.
  const turn = (step: -1 | 1) => setChosen((index + step + images.length) % images.length);
  const Photos = isBroad ? PhotoRow : SinglePhoto;
  return (
    <>
      <Photos block={block} images={images} index={index} onTurn={turn} onOpen={setEnlarged} />
      <PublicImageLightbox
        images={images}
        index={enlarged}
        onIndexChange={(shown) => {
          setEnlarged(shown);
          setChosen(shown);
        }}
        onClose={() => setEnlarged(null)}
      />
    </>
  );
}

interface PhotosProps {
  block: Partial<AboutImageBlock>;
  images: readonly string[];
  /**
   * The place in images, already limited to the list's range by the gallery.
   */
  index: number;
  onTurn: (step: -1 | 1) => void;
  /** Opens a photo in full screen. */
  onOpen: (index: number) => void;
}

/** Shows up to three photos beside each other, starting with the chosen one. */
function PhotoRow({ block, images, index, onTurn, onOpen }: PhotosProps) {
  // Wraps around the end: with five photos and index 4, the tiles are 4, 0 and 1. Taking no more
  // tiles than there are photos keeps a photo from appearing twice, and so the keys unique.
  const tiles = images.slice(0, MOST_TILES).map((_, place) => (index + place) % images.length);
  return (
    <div className="relative grid gap-3" style={{ gridTemplateColumns: `repeat(${tiles.length}, minmax(0, 1fr))` }}>
      {tiles.map((place) => (
        <button
          key={place}
          type="button"
          aria-label={`Abrir imagen ${place + 1}`}
          onClick={() => onOpen(place)}
          className="max-h-[80dvh] w-full overflow-hidden rounded-card"
          style={getAboutBlockFrameShape(block)}
        >
          <ProgressiveImage src={images[place] ?? ""} alt={block.alt} deferRemotePreload className={WHOLE_FRAME} />
        </button>
      ))}
      {images.length > tiles.length && <TurnButtons onTurn={onTurn} />}
    </div>
  );
}

const WHOLE_FRAME = "size-full object-cover";

/** Shows one photo. Gestures turn to the next one, or enlarge it. */
function SinglePhoto({ block, images, index, onTurn, onOpen }: PhotosProps) {
  const frame = useRef<HTMLDivElement>(null);
  // Holds the address that has finished, not a yes or no. So turning to another photo counts as
  // loading at once, without a reset.
  const [loaded, setLoaded] = useState("");
  const [hasArrows, setHasArrows] = useState(true);
  const takeGestureClick = useFrameGestures(frame, { onSpread: () => onOpen(index), onTurn });
  const src = images[index] ?? "";
  const isLoaded = loaded === src;
  // Runs after a failure too, because otherwise the loading overlay would stay forever.
  const finish = () => setLoaded(src);
  // A plain tap shows or hides the arrows. The two clicks of a double tap switch them twice, which
  // leaves them as they were when the photo opens.
  const press = ({ detail }: MouseEvent) => {
    // With the keyboard, a single press opens the photo, because there is no double tap.
    if (detail === 0) onOpen(index);
    else if (!takeGestureClick()) setHasArrows(!hasArrows);
  };
  return (
    <div
      ref={frame}
      className="relative w-full touch-pan-y touch-pinch-zoom overflow-hidden rounded-card"
      style={getAboutBlockFrameShape(block)}
    >
      <button
        type="button"
        aria-label={`Abrir imagen ${index + 1}`}
        onClick={press}
        onDoubleClick={() => onOpen(index)}
        className="block size-full"
      >
        <ProgressiveImage
          src={src}
          alt={block.alt}
          onFinalLoad={finish}
          onFinalError={finish}
          className={`${WHOLE_FRAME} transition-opacity duration-300 motion-reduce:transition-none ${isLoaded ? "" : "opacity-0"}`}
        />
      </button>
      {!isLoaded && <ImageLoadingOverlay />}
      {images.length > 1 && (
        <>
          {hasArrows && <TurnButtons onTurn={onTurn} />}
          <Dots count={images.length} index={index} />
        </>
      )}
    </div>
  );
}

/**
 * Neither button is disabled at an end, because the gallery's turn wraps around.
 */
function TurnButtons({ onTurn }: Pick<PhotosProps, "onTurn">) {
  return (
    <>
      <PhotoButton icon={ChevronLeft} label="Imagen anterior" onClick={() => onTurn(-1)} className="left-2" />
      <PhotoButton icon={ChevronRight} label="Imagen siguiente" onClick={() => onTurn(1)} className="right-2" />
    </>
  );
}

/**
 * Hidden from screen readers, since the photo's button already says its number, and transparent to
 * taps, so that they reach the photo below.
 */
function Dots({ count, index }: { count: number; index: number }) {
  return (
    <span
      aria-hidden
      className="pointer-events-none absolute inset-x-0 bottom-3 mx-auto flex w-fit gap-1.5 rounded-full bg-[#000000]/35 p-1.5"
    >
      {Array.from({ length: count }, (_, place) => (
        <span
          // biome-ignore lint/suspicious/noArrayIndexKey: a dot is nothing but its place
          key={place}
          className={`h-1.5 rounded-full bg-[#ffffff] ${place === index ? "w-4" : "w-1.5 opacity-60"}`}
        />
      ))}
    </span>
  );
}
