import { PublicProductDetailSheet } from "../../../catalog/storefront/products/ProductDetailSheet";
import type { StoreProductDetailProps } from "../storefrontProps";

/** One product, in the store's style: `use(StoreLook)`. */
export function PremiumProductDetail(props: StoreProductDetailProps) {
  return <PublicProductDetailSheet {...props} />;
}
