import { useState } from "react";
import { parseAspectRatioText } from "../../productDetailLayout";
import type { ProductDetailProps, StorefrontProduct } from "../../storefrontProps";
import { useHourlyPrices } from "../../useHourlyPrices";
import { readProductChoice } from "./productChoice";

export interface OpenDetailProps extends ProductDetailProps {
  product: StorefrontProduct;
}

/** Prepares what both styles of showing a product need. */
export function useOpenDetail({ product, selection, photoAspectRatio = "1:1", onAddToCart }: OpenDetailProps) {
  useHourlyPrices(product);
  /** The aspect ratio of the photo. Until it has loaded, this is the one that the store chose for all photos. */
  const [photoRatio, setPhotoRatio] = useState(() => parseAspectRatioText(photoAspectRatio));
  return {
    choice: readProductChoice(product, selection),
    photos: { frameRatio: photoRatio, onImageMeasure: setPhotoRatio },
    onAdd: onAddToCart && ((quantity: number) => onAddToCart(product, selection, quantity)),
  };
}
