/*
 * Renders the sort menu as a controlled list: the current order comes in through `sortMode`, a
 * choice goes out through `chooseSortMode`, and nothing is stored here.
 */
import { type InventorySortMode, inventorySortOptions } from "../../goods/model/inventorySort";
import { MenuChoices } from "../../ui/menu/MenuChoices";
import type { InventoryTexts } from "./inventoryTexts";

interface SortMenuProps {
  texts: InventoryTexts;
  sortMode: InventorySortMode;
  chooseSortMode: (mode: InventorySortMode) => void;
  onClose: () => void;
}

export function SortMenu({ texts, sortMode, chooseSortMode, onClose }: SortMenuProps) {
  // The menu is positioned absolutely, so it hangs below the nearest positioned ancestor, which
  // the caller has to provide.
  return (
    <div
      role="menu"
      aria-label={texts.sortLabel}
      data-quorvi-inventory-sort-menu="true"
      className="absolute top-full left-4 z-230 -mt-2 w-60 rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      <p className="px-3 py-2 text-muted text-small">{texts.sortHeading}</p>
      <MenuChoices options={inventorySortOptions} value={sortMode} onChoose={chooseSortMode} onClose={onClose} />
    </div>
  );
}
