import { type ComponentType, lazy, Suspense, useMemo } from "react";
import { listBestSellerProducts } from "../bestSellers";
import { PublicProductDetailSheet } from "./products/ProductDetailSheet";
import type { ProductDetailProps, ProductSelection, StorefrontProduct } from "./storefrontProps";
import { useProductChoice } from "./useProductChoice";

/** Few buyers need it; without it they see the catalog all the same. */
const GoneProductNotice = lazy(
  async (): Promise<{ default: ComponentType<{ onClose: () => void }> }> =>
    import("./GoneProductNotice").catch(() => ({ default: () => null })),
);

interface OpenedProductProps
  extends Omit<ProductDetailProps, "recommendedProducts" | keyof ReturnType<typeof useProductChoice>> {
  /** The whole catalog: some of it is recommended beside the product. */
  products: readonly StorefrontProduct[];
  /** The address names one that the store has no more. */
  isGone: boolean;
  /** It was opened from the cart, where it lies like this. */
  inCart?: ProductSelection;
  /** An online store draws it in its own style. */
  Detail?: ComponentType<ProductDetailProps>;
}

/** The product that the address names, with what the buyer has chosen of it so far. */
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
