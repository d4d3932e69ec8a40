import type { FormEvent } from "react";
import { SearchInput } from "../../../ui/controls/SearchInput";
import { useTypedAhead } from "../../../ui/controls/useTypedAhead";
import type { StorefrontHeaderProps } from "../storefrontProps";

interface HeaderSearchProps
  extends Pick<
    StorefrontHeaderProps,
    "searchTerm" | "onSearchStart" | "onSearchChange" | "onSearchSubmit" | "restaurantMode"
  > {
  label?: string;
  placeholder?: string;
  className?: string;
  field: string;
  /** On narrow screens, the search is an icon that opens over the bar while somebody types. */
  folds?: keyof typeof FOLDED;
}

/**
 * The icon is the search field itself, only made small. So one press opens it for typing, without a separate button.
 */
const FOLDED = {
  untilTablet: {
    form: "max-md:size-11 max-md:shrink-0",
    box: "max-md:focus-within:absolute max-md:focus-within:inset-x-4 max-md:focus-within:z-1 max-md:not-focus-within:[&_button]:hidden max-md:not-focus-within:[&_svg]:text-current!",
    field:
      "max-md:not-focus:border-transparent! max-md:not-focus:bg-transparent! max-md:not-focus:px-0! max-md:not-focus:text-transparent! max-md:not-focus:placeholder:text-transparent! max-md:focus:bg-white! max-md:focus:text-gray-950!",
  },
  untilComputer: {
    form: "size-11 shrink-0 lg:hidden",
    box: "focus-within:absolute focus-within:inset-x-4 focus-within:z-1 not-focus-within:[&_button]:hidden not-focus-within:[&_svg]:text-current!",
    field:
      "not-focus:border-transparent! not-focus:bg-transparent! not-focus:px-0! not-focus:text-transparent! not-focus:placeholder:text-transparent! focus:bg-white! focus:text-gray-950!",
  },
};

export function HeaderSearch({
  searchTerm,
  onSearchStart,
  onSearchChange,
  onSearchSubmit,
  restaurantMode,
  ...look
}: HeaderSearchProps) {
  const {
    label = restaurantMode ? "Buscar en el menú" : "Buscar productos",
    placeholder = label,
    className = "",
  } = look;
  const [typed, type] = useTypedAhead(searchTerm, onSearchChange);
  const folded = look.folds && FOLDED[look.folds];
  const search = (submission: FormEvent) => {
    submission.preventDefault();
    // Closes the phone's keyboard, which would cover the results.
    if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
    // The last letters may not have been passed on yet. If they only arrived after scrolling, they could hide something
    // above the products, and the page would be too far down.
    onSearchChange(typed);
    onSearchSubmit();
  };
  return (
    <form onSubmit={search} className={`${folded?.form ?? ""} ${className}`}>
      <SearchInput
        label={label}
        placeholder={placeholder}
        clearLabel="Limpiar búsqueda"
        value={typed}
        onFocus={onSearchStart}
        onSearch={type}
        boxClassName={folded?.box}
        className={`h-11 w-full min-w-0 border px-10 text-input outline-offset-0 ${look.field} ${folded?.field ?? ""}`}
      />
    </form>
  );
}
