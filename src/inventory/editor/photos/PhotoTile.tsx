import { TriangleAlert, X } from "lucide-react";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { PhotographedProduct } from "../../media/mediaDescriptor";

interface PhotoTileProps {
  /** The stored one whose photo it may be: the device can have a copy. */
  product?: PhotographedProduct;
  src: string;
  /** Counted from one, as a person does. */
  place: number;
  /** What a press on it does. */
  label: string;
  removeLabel?: string;
  photoAspectRatio: PhotoAspectRatio;
  adjust: () => void;
  remove: () => void;
  /** There are too many: it has to go, or one before it. */
  isExcess?: boolean;
}

const FIRST_SEEN = 3;

/** A photo that can be adjusted and taken away. */
export function PhotoTile(props: PhotoTileProps) {
  const { product = {}, src, place, label, adjust, remove, photoAspectRatio, isExcess } = props;
  const { removeLabel = "Quitar foto" } = props;
  const isSeenFirst = place <= FIRST_SEEN;
  return (
    <div
      className={`relative overflow-hidden rounded-control border bg-surface-2 ${getPhotoShape(photoAspectRatio)} ${isExcess ? "border-warn" : "border-line"}`}
    >
      <button
        type="button"
        title={label}
        aria-label={`${label} ${place}`}
        onClick={adjust}
        // A long press is meant for the list, and not for the browser's menu of pictures.
        onContextMenu={(event) => event.preventDefault()}
        className="block size-full"
      >
        <InventoryMediaImage
          product={product}
          src={src}
          imageIndex={place - 1}
          loading={isSeenFirst ? "eager" : "lazy"}
          fetchPriority={isSeenFirst ? "high" : "auto"}
          className={`size-full [-webkit-touch-callout:none] ${isExcess ? "opacity-40 grayscale" : ""}`}
        />
        {isExcess && <TriangleAlert size={21} aria-hidden className="absolute inset-0 m-auto text-warn" />}
      </button>
      <button
        type="button"
        title={removeLabel}
        aria-label={`${removeLabel} ${place}`}
        onClick={remove}
        className="absolute top-0 right-0 grid size-11 justify-items-end p-1"
      >
        <span className="grid size-6 place-items-center rounded-full bg-bad text-app">
          <X size={16} strokeWidth={2.2} aria-hidden />
        </span>
      </button>
    </div>
  );
}

export function getPhotoShape(photoAspectRatio: PhotoAspectRatio): string {
  return photoAspectRatio === "3:4" ? "aspect-3/4" : "aspect-square";
}
