/*
 * Lets somebody mark photos of several other products and hands all of them over in one go.
 * ProductSourcePicker supplies the dialog, the product list and the search box, while this code
 * supplies the texts, the counts and the grid of photos for the chosen product. The marked photos
 * are one list held above that grid, so they outlast a change of product. Nothing reaches the
 * caller until the submit button passes a copy of that list to `onImport`.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { nameOrDefault } from "../../../core/rules/text";
import { PHOTO_LIMITS } from "../../../goods/model/photoLimits";
import { getProductImageList, listPhotoSourceProducts } from "../../../goods/model/productEditorHelpers";
import { getInventoryThumbnailUrl } from "../../../goods/model/productPhotos";
import type { InventoryProduct } from "../../../goods/model/productRecord";
import type { PhotoAspectRatio } from "../../../ui/images/logoFrame";
import { InventoryMediaImage } from "../../media/InventoryMediaImage";
import { getPhotoShape } from "../photos/PhotoTile";
import { ProductSourcePicker, type SourcePickerTexts } from "./ProductSourcePicker";

interface PhotoImportPickerProps {
  products: readonly InventoryProduct[];
  /** The id of the edited product. Undefined for a new one. */
  currentProductId: string | undefined;
  /**
   * These take up places under the photo limit, and decide which photos of other products are
   * shown as already added.
   */
  currentImages: readonly string[];
  photoAspectRatio: PhotoAspectRatio;
  restaurantMode: boolean;
  /** Called with the photos in the order in which they were chosen. */
  onImport: (photos: string[]) => void;
  onClose: () => void;
}

/** Copies photos from other products, as many as there is room for. */
export function PhotoImportPicker(props: PhotoImportPickerProps) {
  const { products, currentProductId, currentImages, photoAspectRatio, restaurantMode, onImport, onClose } = props;
  // Each photo is kept as a plain string, in the order of marking and without its product. So a
  // photo that two products share appears marked in both, but takes up only one place.
  const [marked, setMarked] = useState<readonly string[]>([]);
  // The products stay as they were when the dialog opened, so that the list doesn't change while somebody chooses from
  // it.
  const [sources] = useState(() => listPhotoSourceProducts(products, "", { excludeProductId: currentProductId }));
  // The current photos are trimmed so that stray spaces around one don't hide a match. The photos
  // of the sources are looked up just as getProductImageList returns them.
  const present = new Set(currentImages.map((photo) => photo.trim()));
  // Stays at zero if the product already exceeds the limit. With a limit of 8, for example, 6
  // current photos leave room for 2, and 9 leave 0 instead of -1.
  const room = Math.max(0, PHOTO_LIMITS.product - currentImages.length);
  // Without any room this is true from the start, as 0 >= 0. Then no photo can be marked, and the
  // note about having chosen all available photos stays hidden, because it also needs `room > 0`.
  const isFull = marked.length >= room;
  // A newly marked photo goes to the end, which keeps the order promised by `onImport`. Unmarking
  // and marking again therefore moves a photo to the end. The limit isn't checked here:
  // PhotoChoice enforces it by disabling its checkbox.
  const toggle = (photo: string) => {
    setMarked(marked.includes(photo) ? marked.filter((other) => other !== photo) : [...marked, photo]);
  };
  const texts = restaurantMode ? RESTAURANT_TEXTS : SHOP_TEXTS;
  return (
    <ProductSourcePicker
      texts={texts}
      backLayerId="inventory:product-edit:photo-import"
      sources={sources}
      search={listPhotoSourceProducts}
      describe={describePhotoCount}
      countMarked={(source) => getProductImageList(source).filter((photo) => marked.includes(photo)).length}
      markedCount={marked.length}
      counter={`${marked.length}/${room}`}
      submit={() => onImport([...marked])}
      onClose={onClose}
    >
      {(source) => (
        <>
          <div>
            <p className="font-medium">{nameOrDefault(source.name, texts.unnamed)}</p>
            <p className="text-muted text-small">
              Marca una o varias fotos. Las que ya tiene el producto actual no se duplican.
            </p>
          </div>
          <div className="grid grid-cols-2 gap-2 lg:grid-cols-3">
            {getProductImageList(source).map((photo, index) => (
              <PhotoChoice
                key={getInventoryThumbnailUrl(source, photo)}
                source={source}
                photo={photo}
                index={index}
                shape={getPhotoShape(photoAspectRatio)}
                isPresent={present.has(photo)}
                isMarked={marked.includes(photo)}
                isFull={isFull}
                toggle={() => toggle(photo)}
              />
            ))}
          </div>
          {isFull && room > 0 && (
            <p className="text-muted text-small">Ya seleccionaste todas las fotos disponibles para el límite actual.</p>
          )}
        </>
      )}
    </ProductSourcePicker>
  );
}

/**
 * Only a count of one takes the singular: 1 gives "1 foto", while 0 gives "0 fotos" and 3 gives "3
 * fotos".
 */
function describePhotoCount(source: InventoryProduct): string {
  const { length } = getProductImageList(source);
  return `${length} ${length === 1 ? "foto" : "fotos"}`;
}

interface PhotoChoiceProps {
  source: InventoryProduct;
  photo: string;
  /**
   * Counts from 0 within the source product. The alternative text adds one, so the first photo is
   * "foto 1".
   */
  index: number;
  shape: string;
  /** True if the product already has the photo. */
  isPresent: boolean;
  isMarked: boolean;
  /**
   * True once the marked photos of all products together use up the room. It is the same for each
   * photo in the grid.
   */
  isFull: boolean;
  toggle: () => void;
}

function PhotoChoice({ source, photo, index, shape, isPresent, isMarked, isFull, toggle }: PhotoChoiceProps) {
  // A marked photo stays enabled when the room is used up, or nobody could unmark it to choose
  // another. With room for 2 and 2 marked, those two can still be clicked and the others can't.
  const isDisabled = isPresent || (isFull && !isMarked);
  return (
    <label
      className={`relative overflow-hidden rounded-control border has-focus-visible:outline-2 has-focus-visible:outline-ink ${isMarked ? "border-ink" : "border-line"} ${isDisabled ? "" : "cursor-pointer"}`}
    >
      <input type="checkbox" checked={isMarked} disabled={isDisabled} onChange={toggle} className="sr-only" />
      <InventoryMediaImage
        product={source}
        src={getInventoryThumbnailUrl(source, photo)}
        imageIndex={index}
        alt={`${source.name || "Producto"} foto ${index + 1}`}
        className={`w-full ${shape} ${isDisabled ? "opacity-40" : ""}`}
      />
      {isMarked && (
        <span className="absolute top-1 right-1 grid size-6 place-items-center rounded-full bg-ink text-app">
          <Check size={16} strokeWidth={2.2} aria-hidden />
        </span>
      )}
      {isPresent && (
        <span className="absolute inset-x-0 bottom-0 bg-surface-2 px-2 py-1 text-center text-caption">Ya añadida</span>
      )}
    </label>
  );
}

const SHOP_TEXTS: SourcePickerTexts = {
  title: "Añadir fotos de otro producto",
  backLayer: "Añadir fotos de otro producto",
  search: "Buscar producto o categoría",
  note: "Elige un producto y marca las fotos que deseas reutilizar.",
  products: "Productos con fotos",
  parts: "Fotos para añadir",
  back: "Productos",
  unnamed: "Producto",
  empty: "No encontramos otros productos con fotos",
  emptyNote: "Prueba otra búsqueda o agrega fotos a otro producto primero.",
  noneChosen: "Elige un producto",
  noneChosenNote: "Sus fotos aparecerán aquí.",
};

/**
 * Has to stand below SHOP_TEXTS, which is spread as soon as the module loads. Texts that aren't
 * replaced here, such as `parts` and `noneChosenNote`, are shared with shops.
 */
const RESTAURANT_TEXTS: SourcePickerTexts = {
  ...SHOP_TEXTS,
  title: "Añadir fotos de otro plato",
  backLayer: "Añadir fotos de otro plato",
  search: "Buscar plato, bebida o categoría",
  note: "Elige un plato o bebida y marca las fotos que deseas reutilizar.",
  products: "Platos con fotos",
  back: "Platos y bebidas",
  unnamed: "Plato o bebida",
  empty: "No encontramos otros platos con fotos",
  emptyNote: "Prueba otra búsqueda o agrega fotos a otro plato primero.",
  noneChosen: "Elige un plato o bebida",
};
