import type { RefObject } from "react";
import { flushSync } from "react-dom";
import { useUndoScan } from "../../ui/scanner/useUndoScan";
import { useFreeKeys } from "../counterKeys";
import { usePosStores } from "../state/PosSaleProvider";

/** Letters and "/" begin a new search from wherever nobody writes. */
export function useTypeToSearch(field: RefObject<HTMLInputElement | null>): void {
  const { sale } = usePosStores();
  useUndoScan(
    () => sale.getState().productSearch,
    (productSearch) => sale.setState({ productSearch }),
  );
  useFreeKeys(field, (event) => {
    if (beginsSearch(event)) field.current?.focus();
  });
}

/** Opens the search when somebody types, where no list of products stands beside the cart, as on a laptop at 200 %. */
export function useTypeToOpenSearch(cart: RefObject<Element | null>): void {
  const { sale } = usePosStores();
  useUndoScan(
    () => sale.getState(),
    ({ isProductSearchOpen, productSearch }) => sale.setState({ isProductSearchOpen, productSearch }),
  );
  useFreeKeys(cart, (event) => {
    if (findSearchField() || !beginsSearch(event)) return;
    flushSync(() => sale.setState({ isProductSearchOpen: true }));
    findSearchField()?.focus();
  });
}

const findSearchField = () => document.querySelector<HTMLInputElement>("[data-quorvi-pos-search]");

/** The letter itself goes into the field, which has the focus by then. */
function beginsSearch(event: KeyboardEvent): boolean {
  if (event.key === "/") event.preventDefault();
  return event.key === "/" || /^\p{L}$/u.test(event.key);
}
