/*
 * Opens the photo strip for one variant or add-on in a dialog of its own. The photos are read from
 * `part` on each render, and each edit goes straight to `change`, so the dialog holds no draft and
 * its button only closes it.
 */
import { PHOTO_LIMITS } from "../../../goods/model/photoLimits";
import { listPhotos } from "../../../goods/model/productPhotos";
import { QuorviPrimaryButton } from "../../../ui/controls/QuorviButtons";
import { QuorviModal } from "../../../ui/modal/QuorviModal";
import type { PhotographedProduct } from "../../media/mediaDescriptor";
import { PhotoStrip } from "../photos/PhotoStrip";
import type { PhotoSettings } from "../photos/usePhotoIntake";

interface PhotographedPart {
  name: string;
  image?: string;
  images?: string[];
}

interface ProductPhotoStripDialogProps {
  /**
   * Also selects the photo limit, the fallback name and the id of the back layer, so the two kinds
   * don't share a layer.
   */
  kind: "variant" | "addon";
  part: PhotographedPart;
  /** The stored product to which the part belongs. */
  product?: PhotographedProduct;
  /**
   * `image` repeats the first entry of `images`, and is empty once no photo is left. Both are sent
   * together so that they can't drift apart.
   */
  change: (photos: { image: string; images: string[] }) => void;
  settings: PhotoSettings;
  onClose: () => void;
}

/**
 * Completes the title if the part has no name yet, as in "Fotos de variable".
 */
const NAMELESS = { variant: "variable", addon: "opcional" };

/** Shows the photos of one variant or add-on. Changes go into the form at once, and are saved with the product. */
export function ProductPhotoStripDialog(props: ProductPhotoStripDialogProps) {
  const { kind, part, product, change, settings, onClose } = props;
  return (
    <QuorviModal
      isOpen
      title={`Fotos de ${part.name || NAMELESS[kind]}`}
      backLayerId={`inventory:product-edit:nested-images:${kind}`}
      backLayerPriority={970}
      maxWidth="sm:max-w-md"
      bodyClassName="flex flex-col gap-4"
      onClose={onClose}
    >
      <PhotoStrip
        subject={kind}
        photos={listPhotos(part)}
        product={product}
        changePhotos={(images) => change({ image: images[0] ?? "", images })}
        settings={settings}
      />
      <p className="text-muted text-small">
        Puedes guardar hasta {PHOTO_LIMITS[kind]} fotos. Toca una foto para ajustar o el cuadro + para agregar otra.
      </p>
      <QuorviPrimaryButton onClick={onClose}>Listo</QuorviPrimaryButton>
    </QuorviModal>
  );
}
