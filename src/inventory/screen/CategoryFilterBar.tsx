import { ArrowDownWideNarrow } from "lucide-react";
import { type ButtonHTMLAttributes, useRef, useState } from "react";
import type { InventorySortMode } from "../model/inventorySort";
import type { InventoryTexts } from "./inventoryTexts";
import { SortMenu } from "./SortMenu";
import { ALL_CATEGORIES, type CategoryFilter, FILTER_LIST } from "./useCategoryFilter";

interface CategoryFilterBarProps {
  texts: InventoryTexts;
  filter: CategoryFilter;
  sortMode: InventorySortMode;
  chooseSortMode: (mode: InventorySortMode) => void;
}

/** The store's categories. "Todos" shows everything, and pressed again, in which order. */
export function CategoryFilterBar({ texts, filter, sortMode, chooseSortMode }: CategoryFilterBarProps) {
  const { categories, activeId, chooseCategory, isReorderMode, getItemProps } = filter;
  const bar = useRef<HTMLFieldSetElement>(null);
  const [isSortMenuOpen, setIsSortMenuOpen] = useState(false);
  if (!categories.length) return null;
  const showsAll = activeId === ALL_CATEGORIES;
  const choose = (id: string) => {
    setIsSortMenuOpen(false);
    chooseCategory(id);
  };
  return (
    <fieldset ref={bar} aria-label={texts.filterByCategory} className="relative min-w-0">
      <div
        data-quorvi-reorder-scroll={FILTER_LIST}
        data-quorvi-filter-reorder-mode={isReorderMode}
        className="flex gap-2 overflow-x-auto px-4 pb-3 [scrollbar-width:none]"
      >
        <Chip
          data-quorvi-filter-option={ALL_CATEGORIES}
          aria-pressed={showsAll}
          aria-haspopup="menu"
          aria-expanded={isSortMenuOpen}
          onClick={() => (showsAll ? setIsSortMenuOpen(!isSortMenuOpen) : choose(ALL_CATEGORIES))}
        >
          Todos
          {showsAll && <ArrowDownWideNarrow size={16} aria-hidden />}
        </Chip>
        {categories.map(({ id, name }) => (
          <Chip
            key={id}
            {...getItemProps(id)}
            data-quorvi-filter-option={id}
            aria-pressed={id === activeId}
            onClick={() => !isReorderMode && choose(id)}
          >
            {name}
          </Chip>
        ))}
      </div>
      {isSortMenuOpen && (
        <SortMenu
          texts={texts}
          opener={bar}
          sortMode={sortMode}
          chooseSortMode={chooseSortMode}
          onClose={() => setIsSortMenuOpen(false)}
        />
      )}
    </fieldset>
  );
}

function Chip(props: ButtonHTMLAttributes<HTMLButtonElement>) {
  return (
    <button
      {...props}
      type="button"
      className="inline-flex min-h-9 shrink-0 select-none items-center gap-1.5 rounded-full border border-line bg-surface px-4 font-medium hover:border-ink aria-pressed:border-ink aria-pressed:bg-ink aria-pressed:text-app pointer-coarse:min-h-11"
    />
  );
}
