import { CircleX, Search } from "lucide-react";
import { type ComponentProps, type RefObject, useRef } from "react";
import { FIELD_STYLE } from "./fieldStyle";

interface SearchInputProps extends ComponentProps<"input"> {
  /** The field's element, for callers that need it. */
  ref?: RefObject<HTMLInputElement | null>;
  label: string;
  value: string;
  onSearch: (text: string) => void;
  clearLabel?: string;
  boxClassName?: string;
}

/** Takes what is typed as it is, without the keyboard's corrections, and gives it up with one press. */
export function SearchInput({
  ref,
  label,
  value,
  onSearch,
  clearLabel = "Borrar búsqueda",
  boxClassName = "",
  className = `${FIELD_STYLE} px-10`,
  ...input
}: SearchInputProps) {
  const ownField = useRef<HTMLInputElement>(null);
  const field = ref ?? ownField;
  const clear = () => {
    onSearch("");
    field.current?.focus();
  };
  return (
    <div className={`relative ${boxClassName}`}>
      <Search
        size={18}
        strokeWidth={1.8}
        aria-hidden
        className="pointer-events-none absolute top-3 left-3 text-muted"
      />
      <input
        type="search"
        {...input}
        ref={field}
        aria-label={label}
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={value}
        onChange={({ target }) => onSearch(target.value)}
        className={`text-ellipsis [&::-webkit-search-cancel-button]:hidden ${className}`}
      />
      {value && (
        <button
          type="button"
          aria-label={clearLabel}
          onClick={clear}
          className="absolute top-0 right-0 grid h-full max-h-11 w-11 place-items-center text-muted hover:text-ink"
        >
          <CircleX size={18} strokeWidth={1.8} aria-hidden />
        </button>
      )}
    </div>
  );
}
