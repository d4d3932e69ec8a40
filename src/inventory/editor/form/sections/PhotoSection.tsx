import { Camera, ChevronLeft, ChevronRight, GripVertical, Images, ImageUp } from "lucide-react";
import { useState } from "react";
import { PHOTO_LIMITS } from "../../../../goods/model/photoLimits";
import { getInventoryThumbnailUrl } from "../../../../goods/model/productPhotos";
import type { InventoryProduct } from "../../../../goods/model/productRecord";
import { QuorviSecondaryButton } from "../../../../ui/controls/QuorviButtons";
import { useTouchReorder } from "../../../../ui/gestures/useTouchReorder";
import type { PhotoAspectRatio } from "../../../../ui/images/logoFrame";
import { PhotoImportPicker } from "../../dialogs/PhotoImportPicker";
import { describeImportedPhotos, explainFullPhotos, mergeImageLists } from "../../photos/importPhotos";
import { PhotoIntakeDialogs } from "../../photos/PhotoIntakeDialogs";
import { PhotoTile } from "../../photos/PhotoTile";
import { usePhotoArrangement } from "../../photos/usePhotoArrangement";
import { usePhotoIntake } from "../../photos/usePhotoIntake";
import { drawnFor, type FieldProps } from "../drawnFor";
import type { FormStore } from "../formStore";

const FIELDS = ["images"] as const;

interface PhotoSectionProps extends FieldProps<typeof FIELDS> {
  /** The stored product, whose photos have small copies. */
  opened: InventoryProduct | null;
  settings: Pick<FormStore, "inventory" | "restaurantMode" | "photoAspectRatio" | "showNotification">;
}

export const PhotoSection = drawnFor(FIELDS, function PhotoSection(props: PhotoSectionProps) {
  const { form, change, opened, settings } = props;
  const { images } = form;
  const changePhotos = (photos: string[]) => change({ images: photos });
  const list = { subject: "product", photos: images, changePhotos, product: opened ?? undefined } as const;
  const intake = usePhotoIntake(list, settings);
  const hasPhotos = images.length > 0;
  return (
    <section aria-label="Fotos" className="flex flex-col gap-2 sm:flex-row sm:gap-4">
      {hasPhotos && (
        <PhotoGrid
          photos={images}
          changePhotos={changePhotos}
          adjust={intake.adjust}
          opened={opened}
          photoAspectRatio={settings.photoAspectRatio}
        />
      )}
      <div className={`grid flex-1 grid-cols-[auto_auto] content-start gap-2 ${hasPhotos ? "sm:grid-cols-1" : ""}`}>
        <QuorviSecondaryButton icon={ImageUp} loading={intake.isReading} onClick={() => intake.pick("upload")}>
          {hasPhotos ? "Subir" : "Subir Imagen"}
        </QuorviSecondaryButton>
        <QuorviSecondaryButton icon={Camera} disabled={intake.isReading} onClick={() => intake.pick("camera")}>
          Tomar foto
        </QuorviSecondaryButton>
        <OtherProductsPhotos photos={images} changePhotos={changePhotos} opened={opened} settings={settings} />
        <PhotoNote count={images.length} />
      </div>
      <PhotoIntakeDialogs {...intake.dialogs} />
    </section>
  );
});

interface OtherProductsPhotosProps extends Pick<PhotoSectionProps, "opened" | "settings"> {
  photos: readonly string[];
  changePhotos: (photos: string[]) => void;
}

/** Copies photos from other products, for the same thing in another size or colour. */
function OtherProductsPhotos({ photos, changePhotos, opened, settings }: OtherProductsPhotosProps) {
  const { inventory, restaurantMode, photoAspectRatio, showNotification } = settings;
  const [isOpen, setIsOpen] = useState(false);
  const open = () => {
    const refusal = explainFullPhotos(photos.length);
    if (refusal) showNotification(refusal, "info");
    else setIsOpen(true);
  };
  const take = (chosen: string[]) => {
    const merged = mergeImageLists(photos, chosen, PHOTO_LIMITS.product);
    const isAdded = merged.addedCount > 0;
    showNotification(describeImportedPhotos(merged.addedCount, restaurantMode), isAdded ? "success" : "info");
    if (!isAdded) return;
    changePhotos(merged.photos);
    setIsOpen(false);
  };
  return (
    <>
      <QuorviSecondaryButton icon={Images} onClick={open} className="whitespace-nowrap px-2 max-sm:col-span-full">
        De otro {restaurantMode ? "plato" : "producto"}
      </QuorviSecondaryButton>
      {isOpen && (
        <PhotoImportPicker
          products={inventory}
          currentProductId={opened?.id}
          currentImages={photos}
          photoAspectRatio={photoAspectRatio}
          restaurantMode={restaurantMode}
          onImport={take}
          onClose={() => setIsOpen(false)}
        />
      )}
    </>
  );
}

const LIST_ID = "inventory-product-images";

interface PhotoGridProps {
  photos: readonly string[];
  changePhotos: (photos: string[]) => void;
  adjust: (index: number) => void;
  opened: InventoryProduct | null;
  photoAspectRatio: PhotoAspectRatio;
}

function PhotoGrid({ photos, changePhotos, adjust, opened, photoAspectRatio }: PhotoGridProps) {
  const { keys, remove, moveTo } = usePhotoArrangement(photos, changePhotos);
  const { getItemProps, getHandleProps } = useTouchReorder({
    listId: LIST_ID,
    axis: "auto",
    activateOnPress: true,
    deferMoveUntilRelease: true,
    onMove: moveTo,
  });
  const control = "grid h-11 place-items-center text-muted enabled:hover:text-ink disabled:opacity-40";
  return (
    <ul
      data-quorvi-reorder-scroll={LIST_ID}
      className="grid max-h-56 grid-cols-3 gap-2 overflow-y-auto overscroll-contain sm:w-84"
    >
      {keys.map((key, index) => {
        const [photo = "", previous, next] = [photos[index], keys[index - 1], keys[index + 1]];
        return (
          <li key={key} {...getItemProps(key)} className="rounded-control bg-surface">
            <PhotoTile
              product={opened ?? undefined}
              src={opened ? getInventoryThumbnailUrl(opened, photo) : photo}
              place={index + 1}
              label="Editar foto"
              photoAspectRatio={photoAspectRatio}
              adjust={() => adjust(index)}
              remove={() => remove(key)}
              isExcess={index >= PHOTO_LIMITS.product}
            />
            {photos.length > 1 && (
              <div className="grid grid-cols-3">
                <button
                  type="button"
                  title="Mover foto a la izquierda"
                  aria-label={`Mover foto ${index + 1} a la izquierda`}
                  disabled={!previous}
                  onClick={() => previous && moveTo(key, previous)}
                  className={control}
                >
                  <ChevronLeft size={18} aria-hidden />
                </button>
                <button
                  type="button"
                  title="Arrastrar foto"
                  aria-label={`Arrastrar foto ${index + 1}`}
                  {...getHandleProps(key)}
                  className={control}
                >
                  <GripVertical size={18} aria-hidden />
                </button>
                <button
                  type="button"
                  title="Mover foto a la derecha"
                  aria-label={`Mover foto ${index + 1} a la derecha`}
                  disabled={!next}
                  onClick={() => next && moveTo(key, next)}
                  className={control}
                >
                  <ChevronRight size={18} aria-hidden />
                </button>
              </div>
            )}
          </li>
        );
      })}
    </ul>
  );
}

function PhotoNote({ count }: { count: number }) {
  const excess = count - PHOTO_LIMITS.product;
  const advice =
    excess > 0
      ? `Estas pasado por ${excess}; elimina o reordena antes de guardar.`
      : "Toca una miniatura para editarla.";
  return (
    <p className={`col-span-full text-small tabular-nums ${excess > 0 ? "text-warn" : "text-muted"}`}>
      {count ? `${count}/${PHOTO_LIMITS.product} fotos. ${advice}` : "Puedes seleccionar varias fotos"}
    </p>
  );
}
