/*
 * Draws the categories as a row of text buttons, after one for the whole catalog that is added
 * here.
 */
import type { CatalogCategory } from "../../../goods/model/catalogCategories";
import { ALL_PRODUCTS } from "./categoryCards";

interface EditorialCategoryLinksProps {
  label: string;
  categories: readonly CatalogCategory[];
  selectedId: string;
  onSelect: (categoryId: string) => void;
}

export function EditorialCategoryLinks({ label, categories, selectedId, onSelect }: EditorialCategoryLinksProps) {
  if (categories.length === 0) return null;
  return (
    <nav aria-label={label} className="sideways-row to-page-edge flex gap-5">
      {[{ id: ALL_PRODUCTS, name: "Todos" }, ...categories].map(({ id, name }) => (
        <button
          key={id}
          type="button"
          aria-current={id === selectedId ? "true" : undefined}
          onClick={() => onSelect(id)}
          className="min-h-11 shrink-0 text-muted decoration-2 underline-offset-8 hover:text-ink aria-current:text-ink aria-current:underline"
        >
          {name}
        </button>
      ))}
    </nav>
  );
}
