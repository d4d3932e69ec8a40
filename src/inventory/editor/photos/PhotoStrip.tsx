/*
 * Draws a grid of tiles from the caller's list, with a button behind them while there is room. The
 * list itself stays with the caller: removing a photo passes a shortened copy to `changePhotos`,
 * while adding and adjusting go through `usePhotoIntake`, which calls the same function once the
 * editor saves. The dialogs must be rendered along with the grid, because the add button works by
 * clicking a file input inside them.
 */
import { Plus } from "lucide-react";
import { PHOTO_LIMITS } from "../../../goods/model/photoLimits";
import { getInventoryThumbnailUrl } from "../../../goods/model/productPhotos";
import { PhotoIntakeDialogs } from "./PhotoIntakeDialogs";
import { getPhotoShape, PhotoTile } from "./PhotoTile";
import { type PhotoList, type PhotoSettings, usePhotoIntake } from "./usePhotoIntake";

interface PhotoStripProps extends PhotoList {
  settings: PhotoSettings;
}

/** Shows the few photos of a variant, an add-on or a component, and a place for one more. */
export function PhotoStrip({ settings, ...list }: PhotoStripProps) {
  // The empty default serves the tiles only. The hook gets `list` as it came, possibly without a
  // product.
  const { subject, photos, changePhotos, product = {} } = list;
  const { photoAspectRatio } = settings;
  const intake = usePhotoIntake(list, settings);
  // Photos beyond the limit get no tile but stay in the list: a variant with four shows three
  // tiles and no button.
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(88px,1fr))] gap-2">
      {photos.slice(0, PHOTO_LIMITS[subject]).map((photo, index) => (
        <PhotoTile
          // biome-ignore lint/suspicious/noArrayIndexKey: the same photo can be there twice, and is a long text
          key={index}
          product={product}
          src={getInventoryThumbnailUrl(product, photo)}
          place={index + 1}
          label="Ajustar foto"
          photoAspectRatio={photoAspectRatio}
          adjust={() => intake.adjust(index)}
          remove={() => changePhotos(photos.toSpliced(index, 1))}
        />
      ))}
      {photos.length < PHOTO_LIMITS[subject] && (
        <button
          type="button"
          title="Agregar foto"
          aria-label="Agregar foto"
          aria-busy={intake.isReading}
          disabled={intake.isReading}
          onClick={() => intake.pick("upload")}
          className={`grid place-items-center rounded-control border border-line border-dashed text-muted hover:border-ink hover:text-ink ${getPhotoShape(photoAspectRatio)}`}
        >
          <Plus size={21} aria-hidden />
        </button>
      )}
      <PhotoIntakeDialogs {...intake.dialogs} />
    </div>
  );
}
