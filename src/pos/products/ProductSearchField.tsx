import { CircleX, Search } from "lucide-react";
import { type ComponentProps, type KeyboardEvent, type RefObject, useRef } from "react";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { useCartActions } from "../cart/useCartActions";
import { usePosStores } from "../state/PosSaleProvider";
import { useTypeToSearch } from "./useTypeToSearch";

interface ProductSearchFieldProps extends Pick<ComponentProps<"input">, "name" | "placeholder"> {
  label: string;
  search: string;
  found: readonly InventoryProduct[];
  listRef: RefObject<HTMLElement | null>;
}

/**
 * Enter adds the only product that is left, or leads to the first of several. What was searched stays to be read, and the
 * next word takes its place.
 */
export function ProductSearchField({ label, search, found, listRef, ...input }: ProductSearchFieldProps) {
  const { sale } = usePosStores();
  const { addProduct } = useCartActions();
  const field = useRef<HTMLInputElement>(null);
  useTypeToSearch(field);

  const setSearch = (productSearch: string) => sale.setState({ productSearch });
  const clear = () => {
    setSearch("");
    field.current?.focus();
  };
  const leaveOrAdd = (event: KeyboardEvent<HTMLInputElement>) => {
    const [only, another] = found;
    const isEnter = event.key === "Enter" && search.trim() !== "" && !event.nativeEvent.isComposing;
    if (event.defaultPrevented || (!isEnter && event.key !== "ArrowDown")) return;
    event.preventDefault();
    if (isEnter && only && !another) {
      event.currentTarget.select();
      addProduct(only);
    } else listRef.current?.querySelector("button")?.focus();
  };
  return (
    <div className="relative min-w-0 flex-1">
      <Search
        size={18}
        strokeWidth={1.8}
        aria-hidden
        className="pointer-events-none absolute top-3 left-3 text-muted"
      />
      <input
        {...input}
        ref={field}
        aria-label={label}
        type="search"
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={search}
        onFocus={({ currentTarget }) => currentTarget.select()}
        onChange={({ target }) => setSearch(target.value)}
        onKeyDown={leaveOrAdd}
        className={`text-ellipsis px-10 [&::-webkit-search-cancel-button]:hidden ${FIELD_STYLE}`}
      />
      {search && (
        <button
          type="button"
          aria-label="Borrar búsqueda"
          onClick={clear}
          className="absolute top-0 right-0 grid size-11 place-items-center text-muted hover:text-ink"
        >
          <CircleX size={18} strokeWidth={1.8} aria-hidden />
        </button>
      )}
    </div>
  );
}
