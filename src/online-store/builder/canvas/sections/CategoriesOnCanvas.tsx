import { getVisibleCatalogCategories } from "../../../../goods/model/catalogCategories";
import type { CanvasContentsProps } from "./canvasContents";
import { StoreOwnSection } from "./StoreOwnSection";

/** A store that sells nothing yet sees one place of those that its categories will have. */
export function CategoriesOnCanvas({ store, ...props }: CanvasContentsProps) {
  const productCount = props.shop.products.length;
  const categories = store.categories.length > 0 ? store.categories : SAMPLES.map((one) => ({ ...one, productCount }));
  return <StoreOwnSection {...props} store={{ ...store, categories }} />;
}

const SAMPLES = getVisibleCatalogCategories([{ id: "muestra", name: "Categoria" }]);
