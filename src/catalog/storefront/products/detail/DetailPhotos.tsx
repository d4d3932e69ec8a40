/*
 * Joins the photo gallery on the page with its enlarged view. Both get the same image lists, taken
 * from the product and the chosen variant. The page's photo index belongs to the parent, while the
 * index of the enlarged view is state in here, and moving through the enlarged photos updates
 * both.
 */
import { useState } from "react";
import { collectProductImageUrls, getProductPreviewImageUrls } from "../../../../goods/model/productImages";
import { fillScreen } from "../../../photos/fillScreen";
import { PublicImageLightbox } from "../../../photos/ImageLightbox";
import { ProductPhotoGallery, type ProductPhotoGalleryProps } from "../../../photos/ProductPhotoGallery";
import { PublicOfferBadge } from "../../merchandising/PublicOfferBadge";
import type { ProductDetailProps, StorefrontProduct } from "../../storefrontProps";
import type { ProductChoice } from "./productChoice";

type GalleryLook = Pick<
  ProductPhotoGalleryProps,
  "frameRatio" | "fillsPlace" | "thumbnailPosition" | "className" | "onImageMeasure"
>;

interface DetailPhotosProps
  extends GalleryLook,
    Pick<
      ProductDetailProps,
      "photoIndex" | "photoAspectRatio" | "watermarkSettings" | "onMovePhoto" | "onPhotoIndexChange"
    > {
  product: StorefrontProduct;
  choice: ProductChoice;
}

/** Shows the photos of the chosen variant and of the product, on the page and in full screen. */
export function DetailPhotos({ product, choice, photoIndex, ...gallery }: DetailPhotosProps) {
  // Null means that the enlarged view is closed. A number is the index of the photo it shows.
  const [enlarged, setEnlarged] = useState<number | null>(null);
  const images = collectProductImageUrls(product, choice.variant);
  const previewImages = getProductPreviewImageUrls(product, choice.variant);
  // Another variant can have fewer photos than the index expects. With 3 images, index 5 becomes
  // 2, and with no images the result is 0 instead of -1.
  const shown = Math.max(0, Math.min(images.length - 1, photoIndex));
  // The badge needs a regular price to compare with, and a text that isn't blank.
  const badge = choice.regularPrice !== undefined && product.promotionPresentation?.badge.trim();
  return (
    <>
      <ProductPhotoGallery
        {...gallery}
        images={images}
        previewImages={previewImages}
        photoIndex={shown}
        badge={badge && <PublicOfferBadge>{badge}</PublicOfferBadge>}
        onEnlarge={() => {
          setEnlarged(shown);
          fillScreen();
        }}
      />
      <PublicImageLightbox
        images={images}
        previewImages={previewImages}
        index={enlarged}
        onIndexChange={(index) => {
          setEnlarged(index);
          // Tells the parent too, so that the gallery is on the same photo when the enlarged view
          // closes.
          gallery.onPhotoIndexChange(index);
        }}
        onClose={() => setEnlarged(null)}
        watermarkSettings={gallery.watermarkSettings}
      />
    </>
  );
}
