/*
 * Draws a removable chip for each filter it is given, and keeps no state: a press calls the chip's
 * own onRemove, and the parent then passes a shorter list.
 */
import { X } from "lucide-react";
import type { PremiumFilterChip } from "./collectionChips";

interface FilterChipsProps {
  chips: readonly PremiumFilterChip[];
  /**
   * Offered from two chips on. With a single chip, that chip's own button is the way to remove it.
   */
  onClearAll: () => void;
}

/** Shows the filters that are active in the list. */
export function PremiumActiveFilterChips({ chips, onClearAll }: FilterChipsProps) {
  // Without this, an empty list labelled as active filters would remain on the page.
  if (chips.length === 0) return null;
  return (
    <ul aria-label="Filtros activos" data-premium-product-filter-chips className="flex flex-wrap items-center gap-2">
      {chips.map(({ id, label, onRemove }) => (
        <li key={id} className="min-w-0">
          <button
            type="button"
            title={`Quitar ${label}`}
            onClick={onRemove}
            className="flex min-h-9 max-w-full items-center gap-1.5 rounded-full border border-gray-300 bg-white px-3 text-gray-950 text-small pointer-coarse:min-h-11"
          >
            <span className="truncate">{label}</span>
            <X size={14} aria-hidden className="shrink-0" />
          </button>
        </li>
      ))}
      {chips.length > 1 && (
        <li>
          <button
            type="button"
            onClick={onClearAll}
            className="min-h-9 px-2 font-medium underline pointer-coarse:min-h-11"
          >
            Limpiar todo
          </button>
        </li>
      )}
    </ul>
  );
}
