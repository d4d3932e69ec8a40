import { startTransition, useOptimistic } from "react";
import { SearchInput } from "../../../ui/controls/SearchInput";

interface CatalogSearchInputProps {
  label: string;
  value: string;
  onSearch: (text: string) => void;
  /** The buyer is about to search. */
  onFocus: () => void;
}

/** Each letter is there at once; what it finds among thousands of products follows, and never holds up the next one. */
export function CatalogSearchInput({ label, value, onSearch, onFocus }: CatalogSearchInputProps) {
  const [typed, setTyped] = useOptimistic(value);
  const search = (text: string) =>
    startTransition(() => {
      setTyped(text);
      onSearch(text);
    });
  return (
    <SearchInput
      label={label}
      placeholder={label}
      inputMode="search"
      clearLabel="Limpiar busqueda"
      value={typed}
      onSearch={search}
      onFocus={onFocus}
    />
  );
}
