/*
 * Draws a row of chips that filters the list by category, with a menu for the sort order attached
 * to the first chip. The filter state and its reordering come from `filter`, while the open state
 * of the menu lives here in `useDropdown`. Choosing a category passes through `choose`, which
 * closes the menu before it changes the filter.
 */
import { ArrowDownWideNarrow } from "lucide-react";
import type { InventorySortMode } from "../../goods/model/inventorySort";
import { FilterChip } from "../../ui/controls/FilterChip";
import { useDropdown } from "../../ui/menu/useDropdown";
import type { InventoryTexts } from "./inventoryTexts";
import { SortMenu } from "./SortMenu";
import { ALL_CATEGORIES, type CategoryFilter, FILTER_LIST } from "./useCategoryFilter";

interface CategoryFilterBarProps {
  texts: InventoryTexts;
  filter: CategoryFilter;
  sortMode: InventorySortMode;
  chooseSortMode: (mode: InventorySortMode) => void;
}

/** Shows the store's categories. "Todos" shows all products, and pressed again it opens the menu for their order. */
export function CategoryFilterBar({ texts, filter, sortMode, chooseSortMode }: CategoryFilterBarProps) {
  const { categories, activeId, chooseCategory, isReorderMode, getItemProps } = filter;
  const sortMenu = useDropdown<HTMLFieldSetElement>({ id: "inventory:sort-menu", label: texts.sortHeading });
  // This has to stay below the hook, because React needs the same hooks on each render, also when
  // the categories arrive later.
  if (!categories.length) return null;
  const showsAll = activeId === ALL_CATEGORIES;
  // The menu belongs to the view of all products, so it is closed before the filter moves on.
  // Otherwise it would stay open beside a chip that can't toggle it.
  const choose = (id: string) => {
    sortMenu.close();
    chooseCategory(id);
  };
  return (
    <fieldset ref={sortMenu.box} aria-label={texts.filterByCategory} className="relative">
      <div
        data-quorvi-reorder-scroll={FILTER_LIST}
        data-quorvi-filter-reorder-mode={isReorderMode}
        className="flex gap-2 overflow-x-auto px-3 pb-3 sm:px-4 [scrollbar-width:none]"
      >
        <FilterChip
          data-quorvi-filter-option={ALL_CATEGORIES}
          aria-pressed={showsAll}
          aria-haspopup="menu"
          aria-expanded={sortMenu.isOpen}
          onClick={() => (showsAll ? sortMenu.toggle() : choose(ALL_CATEGORIES))}
        >
          Todos
          {showsAll && <ArrowDownWideNarrow size={16} aria-hidden />}
        </FilterChip>
        {categories.map(({ id, name }) => (
          <FilterChip
            key={id}
            {...getItemProps(id)}
            data-quorvi-filter-option={id}
            aria-pressed={id === activeId}
            onClick={() => !isReorderMode && choose(id)}
          >
            {name}
          </FilterChip>
        ))}
      </div>
      {sortMenu.isOpen && (
        <SortMenu texts={texts} sortMode={sortMode} chooseSortMode={chooseSortMode} onClose={sortMenu.close} />
      )}
    </fieldset>
  );
}
