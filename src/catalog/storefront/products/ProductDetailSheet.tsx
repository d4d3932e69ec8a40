import { memo, useEffect } from "react";
import { waitForIdlePage } from "../../../core/runtime/idlePage";
import { lateWindow } from "../lateWindow";
import type { ProductDetailProps } from "../storefrontProps";

const ProductDetail = lateWindow(() => import("./detail/ProductDetail"));

/** The catalog's own photos come first: on a slow line this would be in their way. */
const PHOTOS_FIRST_MS = 4_000;

/** The product that a buyer opened. Its code comes while the page rests, or else with the first one. */
export const PublicProductDetailSheet = memo(function PublicProductDetailSheet(props: ProductDetailProps) {
  const { product } = props;
  useEffect(() => {
    const timer = setTimeout(() => void loadWhenIdle(), PHOTOS_FIRST_MS);
    return () => clearTimeout(timer);
  }, []);
  return product && <ProductDetail {...props} product={product} />;
});

/** Where it fails, the code is asked for again when a product opens. */
async function loadWhenIdle(): Promise<void> {
  await waitForIdlePage({ limitMs: 5_000, fallbackMs: 0 });
  await ProductDetail.loadAhead().catch(() => {});
}
