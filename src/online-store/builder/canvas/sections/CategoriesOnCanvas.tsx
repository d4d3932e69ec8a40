/*
 * Hands StoreOwnSection a copy of the store in which an empty list of categories is replaced by
 * samples.
 */
import { getVisibleCatalogCategories } from "../../../../goods/model/catalogCategories";
import type { CanvasContentsProps } from "./canvasContents";
import { StoreOwnSection } from "./StoreOwnSection";

/** Shows sample categories while the store has none. */
export function CategoriesOnCanvas({ store, ...props }: CanvasContentsProps) {
  const productCount = props.shop.products.length;
  // A sample carries the number of all the shop's products: with 7 products, it says 7.
  const categories = store.categories.length > 0 ? store.categories : SAMPLES.map((one) => ({ ...one, productCount }));
  return <StoreOwnSection {...props} store={{ ...store, categories }} />;
}

const SAMPLES = getVisibleCatalogCategories([{ id: "muestra", name: "Categoria" }]);
