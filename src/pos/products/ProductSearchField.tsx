import { type ComponentProps, type KeyboardEvent, memo, type RefObject, useRef } from "react";
import { matchesSearchQuery } from "../../core/rules/search";
import type { InventoryProduct } from "../../goods/model/productRecord";
import { FIELD_STYLE } from "../../ui/controls/fieldStyle";
import { SearchInput } from "../../ui/controls/SearchInput";
import { matchesMedia } from "../../ui/gestures/longPressInput";
import { useCartActions } from "../cart/useCartActions";
import { leaveSearch } from "../counterKeys";
import { whenIdle } from "../sale/whenIdle";
import { usePosStores } from "../state/PosSaleProvider";
import { useTypeToSearch } from "./useTypeToSearch";

interface ProductSearchFieldProps extends Pick<ComponentProps<"input">, "name" | "placeholder"> {
  label: string;
  search: string;
  found: readonly InventoryProduct[];
  listRef: RefObject<HTMLElement | null>;
}

/**
 * Enter adds the only product that is left, or the only one that is called what was searched, and else leads to the first of
 * several, as the arrow down does. What was searched stays to be read, and the next word takes its place.
 */
export const ProductSearchField = memo(function ProductSearchField(props: ProductSearchFieldProps) {
  const { label, search, found, listRef, ...input } = props;
  const { sale } = usePosStores();
  const { addProduct } = useCartActions();
  const field = useRef<HTMLInputElement>(null);
  useTypeToSearch(field);

  const leaveOrAdd = (event: KeyboardEvent<HTMLInputElement>) => {
    const [first, second] = found;
    const isEnter = event.key === "Enter" && search.trim() !== "" && !event.nativeEvent.isComposing;
    if (event.defaultPrevented || (!isEnter && event.key !== "ArrowDown")) return;
    event.preventDefault();
    if (isEnter && first && (!second || (isMeant(first, search) && !isMeant(second, search)))) {
      event.currentTarget.select();
      leaveSearch(search);
      whenIdle(sale, () => addProduct(first));
    } else listRef.current?.querySelector("button")?.focus();
  };
  return (
    <SearchInput
      {...input}
      ref={field}
      data-quorvi-pos-search="true"
      label={label}
      value={search}
      onSearch={(productSearch) => sale.setState({ productSearch })}
      onFocus={({ currentTarget }) => currentTarget.select()}
      onKeyDown={leaveOrAdd}
      boxClassName="min-w-0 flex-1"
      className={`px-10 ${FIELD_STYLE}`}
    />
  );
});

/**
 * Whether Enter means this product. A part of its code isn't enough, nor is a key that only closes the on-screen
 * keyboard.
 */
function isMeant({ name }: InventoryProduct, search: string): boolean {
  return matchesSearchQuery(name, search) && !matchesMedia("(pointer: coarse)");
}
