import { type ComponentType, lazy, Suspense, useMemo } from "react";
import { listBestSellerProducts } from "../bestSellers";
import { PublicProductDetailSheet } from "./products/ProductDetailSheet";
import type { ProductDetailProps, ProductSelection, StorefrontProduct } from "./storefrontProps";
import { useProductChoice } from "./useProductChoice";

/** Few buyers need this notice. If its code can't be loaded, they simply see the catalog without it. */
const GoneProductNotice = lazy(
  async (): Promise<{ default: ComponentType<{ onClose: () => void }> }> =>
    import("./GoneProductNotice").catch(() => ({ default: () => null })),
);

interface OpenedProductProps
  extends Omit<ProductDetailProps, "recommendedProducts" | keyof ReturnType<typeof useProductChoice>> {
  /** All products of the catalog. Some of them are recommended beside the open one. */
  products: readonly StorefrontProduct[];
  /** True when the address names a product that the store no longer has. */
  isGone: boolean;
  /** What was chosen for the product in the cart, if it was opened from there. */
  inCart?: ProductSelection;
  /** The component that shows the product. An online store gives its own. */
  Detail?: ComponentType<ProductDetailProps>;
}

/** Shows the product that the address names, with what the buyer has chosen so far. */
export function OpenedProduct(opened: OpenedProductProps) {
  const { products, isGone, inCart, Detail = PublicProductDetailSheet, ...props } = opened;
  const { product } = props;
  const choice = useProductChoice(product, inCart);
  const recommended = useMemo(() => (product ? listBestSellerProducts(products, product) : []), [products, product]);
  return (
    <>
      <Detail {...props} {...choice} recommendedProducts={recommended} />
      <Suspense>{isGone && <GoneProductNotice onClose={props.onClose} />}</Suspense>
    </>
  );
}
