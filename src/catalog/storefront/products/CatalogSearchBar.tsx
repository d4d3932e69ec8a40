import { SearchInput } from "../../../ui/controls/SearchInput";

interface CatalogSearchBarProps {
  restaurantMode?: boolean;
  value: string;
  resultCount: number;
  onChange: (text: string) => void;
  /** The buyer is about to search. */
  onFocus: () => void;
}

export function CatalogSearchBar({ restaurantMode, value, resultCount, onChange, onFocus }: CatalogSearchBarProps) {
  const hint = restaurantMode ? "Buscar plato o bebida..." : "Buscar producto...";
  return (
    <div className="flex flex-col gap-1">
      <SearchInput
        label={hint}
        placeholder={hint}
        inputMode="search"
        clearLabel="Limpiar busqueda"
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
