import type { RefObject } from "react";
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
    if (event.key !== "/" && !/^\p{L}$/u.test(event.key)) return;
    // The letter itself goes into the field, which has the focus by then.
    if (event.key === "/") event.preventDefault();
    field.current?.focus();
  });
}
