import type { MenuCategory } from "../../goods/model/productListing";
import { FilterChip } from "../../ui/controls/FilterChip";
import { usePosStores } from "../state/PosSaleProvider";

interface MenuCategoryChipsProps {
  categories: readonly MenuCategory[];
  chosenKey: string;
  /** The name of the first chip, which shows everything. */
  allLabel: string;
}

/** A restaurant's menu, part by part. */
export function MenuCategoryChips({ categories, chosenKey, allLabel }: MenuCategoryChipsProps) {
  const { sale } = usePosStores();
  if (!categories.length) return null;
  return (
    <fieldset
      aria-label="Categorías del menú"
      className="flex shrink-0 gap-2 overflow-x-auto px-4 pb-3"
      data-quorvi-filter-swipe-ignore="true"
    >
      {[{ key: "", label: allLabel }, ...categories].map(({ key, label }) => (
        <FilterChip key={key} aria-pressed={key === chosenKey} onClick={() => sale.setState({ selectedCategory: key })}>
          {label}
        </FilterChip>
      ))}
    </fieldset>
  );
}
