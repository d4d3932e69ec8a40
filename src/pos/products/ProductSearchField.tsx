import { Search } from "lucide-react";
import { type ComponentProps, type KeyboardEvent, type RefObject, useRef } from "react";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { useCartActions } from "../cart/useCartActions";
import { usePosStores } from "../state/PosSaleProvider";
import { useTypeToSearch } from "./useTypeToSearch";

interface ProductSearchFieldProps extends Pick<ComponentProps<"input">, "name" | "autoFocus" | "placeholder"> {
  label: string;
  search: string;
  found: readonly InventoryProduct[];
  listRef: RefObject<HTMLElement | null>;
}

/** Enter adds the only product that is left, or leads to the first of several. */
export function ProductSearchField({ label, search, found, listRef, ...input }: ProductSearchFieldProps) {
  const { sale } = usePosStores();
  const { addProduct } = useCartActions();
  const field = useRef<HTMLInputElement>(null);
  useTypeToSearch(field);

  const leaveOrAdd = (event: KeyboardEvent) => {
    const [only, another] = found;
    const isEnter = event.key === "Enter" && search.trim() !== "" && !event.nativeEvent.isComposing;
    if (event.defaultPrevented || (!isEnter && event.key !== "ArrowDown")) return;
    event.preventDefault();
    if (isEnter && only && !another) addProduct(only);
    else listRef.current?.querySelector("button")?.focus();
  };
  return (
    <label className="relative block min-w-0 flex-1">
      <span className="sr-only">{label}</span>
      <Search
        size={18}
        strokeWidth={1.8}
        aria-hidden
        className="pointer-events-none absolute top-3 left-3 text-muted"
      />
      <input
        {...input}
        ref={field}
        type="search"
        enterKeyHint="search"
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        value={search}
        onChange={({ target }) => sale.setState({ productSearch: target.value })}
        onKeyDown={leaveOrAdd}
        className={`pl-10 ${FIELD_STYLE}`}
      />
    </label>
  );
}
