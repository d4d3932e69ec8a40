import { Check } from "lucide-react";
import { type InventorySortMode, inventorySortOptions } from "../model/inventorySort";
import type { InventoryTexts } from "./inventoryTexts";

interface SortMenuProps {
  texts: InventoryTexts;
  sortMode: InventorySortMode;
  chooseSortMode: (mode: InventorySortMode) => void;
  onClose: () => void;
}

export function SortMenu({ texts, sortMode, chooseSortMode, onClose }: SortMenuProps) {
  return (
    <div
      role="menu"
      aria-label={texts.sortLabel}
      data-quorvi-inventory-sort-menu="true"
      className="absolute top-full left-4 z-230 -mt-2 w-60 rounded-card border border-line bg-surface p-1 shadow-lg"
    >
      <p className="px-3 py-2 text-muted text-small">{texts.sortHeading}</p>
      {inventorySortOptions.map(({ value, label }) => (
        <button
          key={value}
          type="button"
          role="menuitemradio"
          aria-checked={value === sortMode}
          onClick={() => {
            chooseSortMode(value);
            onClose();
          }}
          className="flex min-h-11 w-full items-center justify-between rounded-control px-3 text-left hover:bg-surface-2 aria-checked:font-semibold"
        >
          {label}
          {value === sortMode && <Check size={18} aria-hidden />}
        </button>
      ))}
    </div>
  );
}
