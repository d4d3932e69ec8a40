import type { ProductCollectionProps } from "../storefrontProps";
import { PremiumFeaturedProducts } from "./PremiumFeaturedProducts";

/** A list of products, which buyers search, filter and sort. */
export function PremiumProductCollection(props: ProductCollectionProps) {
  const { items, selectedCategoryId } = props;
  const shown = selectedCategoryId ? items.filter(({ categoryId }) => categoryId === selectedCategoryId) : items;
  return <PremiumFeaturedProducts {...props} items={shown} />;
}
