import { useMemo } from "react";
import { listBestSellerProducts } from "../bestSellers";
import { PublicProductDetailSheet } from "./products/ProductDetailSheet";
import type { ProductDetailProps, StorefrontProduct } from "./storefrontProps";
import { useProductChoice } from "./useProductChoice";

interface OpenedProductProps
  extends Omit<ProductDetailProps, "recommendedProducts" | keyof ReturnType<typeof useProductChoice>> {
  /** The whole catalog: some of it is recommended beside the product. */
  products: readonly StorefrontProduct[];
}

/** The product that the address names, with what the buyer has chosen of it so far. */
export function OpenedProduct({ products, ...props }: OpenedProductProps) {
  const { product } = props;
  const choice = useProductChoice(product);
  const recommended = useMemo(() => (product ? listBestSellerProducts(products, product) : []), [products, product]);
  return <PublicProductDetailSheet {...props} {...choice} recommendedProducts={recommended} />;
}
