import { TriangleAlert, X } from "lucide-react";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import type { PhotographedProduct } from "../../media/mediaDescriptor";

interface PhotoTileProps {
  /** The stored product to which the photo may belong. The device can have a copy of it. */
  product?: PhotographedProduct;
  src: string;
  /** The position among the photos, beginning with 1. */
  place: number;
  /** The description of what pressing the photo does. */
  label: string;
  removeLabel?: string;
  photoAspectRatio: PhotoAspectRatio;
  adjust: () => void;
  remove: () => void;
  /** True if there are too many photos, so that this one or an earlier one has to be removed. */
  isExcess?: boolean;
}

const FIRST_SEEN = 3;

/** Shows a photo that can be adjusted and removed. */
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
        // A long press is for sorting the list, and must not open the browser's menu for pictures.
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
