import { startTransition, useOptimistic, useRef } from "react";
import { SearchInput } from "../../../ui/controls/SearchInput";

interface CatalogSearchInputProps {
  label: string;
  placeholder?: string;
  clearLabel?: string;
  value: string;
  onSearch: (text: string) => void;
  /** The buyer is about to search. */
  onFocus: () => void;
}

/** Each letter is there at once; what it finds among thousands of products follows, and never holds up the next one. */
export function CatalogSearchInput({
  label,
  placeholder = label,
  clearLabel = "Limpiar busqueda",
  value,
  onSearch,
  onFocus,
}: CatalogSearchInputProps) {
  const [typed, setTyped] = useOptimistic(value);
  const box = useRef<HTMLDivElement>(null);
  const search = (text: string) => {
    if (!typed && isScreenLow()) box.current?.scrollIntoView();
    startTransition(() => {
      setTyped(text);
      onSearch(text);
    });
  };
  return (
    <div ref={box} className="scroll-mt-[6rem]">
      <SearchInput
        label={label}
        placeholder={placeholder}
        inputMode="search"
        clearLabel={clearLabel}
        value={typed}
        onSearch={search}
        onFocus={onFocus}
      />
    </div>
  );
}

/** Over a phone's keyboard, what is found would begin out of sight. */
const isScreenLow = () => (window.visualViewport?.height ?? window.innerHeight) < 560;
