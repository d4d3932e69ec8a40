/*
 * Puts the catalog's search field above a line with the number of results. It keeps no state: text
 * and count come from the parent. While `value` is empty the line has no content, and
 * `empty:hidden` removes it from the layout.
 */
import { CatalogSearchInput } from "./CatalogSearchInput";

interface CatalogSearchBarProps {
  restaurantMode: boolean;
  value: string;
  resultCount: number;
  onChange: (text: string) => void;
  onFocus: () => void;
}

export function CatalogSearchBar({ restaurantMode, value, resultCount, onChange, onFocus }: CatalogSearchBarProps) {
  return (
    <div className="flex flex-col gap-1">
      <CatalogSearchInput
        label={restaurantMode ? "Buscar plato o bebida..." : "Buscar producto..."}
        value={value}
        onSearch={onChange}
        onFocus={onFocus}
      />
      <p role="status" className="px-1 text-muted text-small tabular-nums empty:hidden">
        {value && `${resultCount} resultado(s)`}
      </p>
    </div>
  );
}
