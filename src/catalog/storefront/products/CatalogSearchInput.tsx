import { useRef } from "react";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { useTypedAhead } from "../../../ui/controls/useTypedAhead";

interface CatalogSearchInputProps {
  label: string;
  placeholder?: string;
  clearLabel?: string;
  value: string;
  onSearch: (text: string) => void;
  /** Called when the buyer is about to search. */
  onFocus: () => void;
}

export function CatalogSearchInput({
  label,
  placeholder = label,
  clearLabel = "Limpiar busqueda",
  value,
  onSearch,
  onFocus,
}: CatalogSearchInputProps) {
  const [typed, type] = useTypedAhead(value, onSearch);
  const box = useRef<HTMLDivElement>(null);
  const search = (text: string) => {
    if (!typed && isScreenLow()) box.current?.scrollIntoView();
    type(text);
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

/** Returns true when a phone's keyboard leaves so little room that the results would begin out of sight. */
const isScreenLow = () => (window.visualViewport?.height ?? window.innerHeight) < 560;
