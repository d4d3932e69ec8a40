/*
 * Shows the store's photos in a grid above its description, inside a modal that its parent mounts
 * to open and unmounts to close. It keeps no state: closing goes through onClose, and the look of
 * the window comes from outside as windowStyle.
 */
import type { CSSProperties } from "react";
import { ProgressiveImage } from "../../catalog/photos/ProgressiveImage";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { PremiumStorefrontBrand } from "./viewData/storefrontBrand";

interface StoreAboutDialogProps {
  brand: PremiumStorefrontBrand;
  /**
   * Each address also serves as the React key of its picture, so it should occur once. An empty
   * list leaves out the whole grid.
   */
  photos: readonly string[];
  restaurantMode: boolean;
  windowStyle: CSSProperties;
  onClose: () => void;
}

/** Tells buyers who the store is. */
export default function StoreAboutDialog(props: StoreAboutDialogProps) {
  const { brand, photos, restaurantMode, windowStyle, onClose } = props;
  // Takes the place of a description that is empty or not set.
  const missing = restaurantMode
    ? "Pronto tendremos más información de este restaurante."
    : "Pronto tendremos mas informacion de esta tienda.";
  return (
    <QuorviModal
      isOpen
      hasAddress
      onClose={onClose}
      title={restaurantMode ? "Conoce el restaurante" : "Conoce la tienda"}
      maxWidth="sm:max-w-3xl"
      zIndex="z-780"
      mobileFull
      allowTouchScroll
      panelStyle={windowStyle}
    >
      {photos.length > 0 && (
        <div className="mb-5 grid gap-3 sm:grid-cols-3">
          {photos.map((photo) => (
            <ProgressiveImage
              key={photo}
              src={photo}
              alt=""
              className="aspect-square w-full rounded-card object-cover"
              fallbackClassName="aspect-square w-full rounded-card"
            />
          ))}
        </div>
      )}
      <p className="whitespace-pre-line">{brand.description || missing}</p>
    </QuorviModal>
  );
}
