/*
 * Shows the detail of the opened product, or nothing while none is open.
 */
import { memo } from "react";
import { ProductDetail } from "../buyersWindows";
import type { ProductDetailProps } from "../storefrontProps";

/** The product that a buyer opened. */
export const PublicProductDetailSheet = memo(function PublicProductDetailSheet(props: ProductDetailProps) {
  const { product } = props;
  // `product` is passed again because the check narrows this variable, not `props`.
  return product && <ProductDetail {...props} product={product} />;
});
