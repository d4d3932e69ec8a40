import { useState } from "react";
import { parseAspectRatioText } from "../../productDetailLayout";
import type { ProductDetailProps, StorefrontProduct } from "../../storefrontProps";
import { useHourlyPrices } from "../../useHourlyPrices";
import { readProductChoice } from "./productChoice";

export interface OpenDetailProps extends ProductDetailProps {
  product: StorefrontProduct;
}

/** What both ways to show a product need of it. */
export function useOpenDetail({ product, selection, photoAspectRatio = "1:1", onAddToCart }: OpenDetailProps) {
  useHourlyPrices(product);
  /** Until its photo has come, that of all the store's photos. */
  const [photoRatio, setPhotoRatio] = useState(() => parseAspectRatioText(photoAspectRatio));
  return {
    choice: readProductChoice(product, selection),
    photos: { frameRatio: photoRatio, onImageMeasure: setPhotoRatio },
    onAdd: onAddToCart && ((quantity: number) => onAddToCart(product, selection, quantity)),
  };
}
