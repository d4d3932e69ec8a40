import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * Scrolls a long cart to what was just added or scanned. A row that is in sight stays where it is while it grows: the
 * finger on its "more" would hit the next one.
 */
export function useShowWhenAdded(row: RefObject<HTMLElement | null>, quantity: number): void {
  const previousQuantity = useRef(0);
  useLayoutEffect(() => {
    const isNew = previousQuantity.current === 0;
    const isMore = quantity > previousQuantity.current;
    previousQuantity.current = quantity;
    if (row.current && isMore && (isNew || isOutOfSight(row.current))) row.current.scrollIntoView({ block: "nearest" });
  }, [row, quantity]);
}

function isOutOfSight(row: HTMLElement): boolean {
  const list = row.closest("[data-quorvi-pos-cart-list]")?.getBoundingClientRect();
  const { top, bottom } = row.getBoundingClientRect();
  return list !== undefined && (bottom <= list.top || top >= list.bottom);
}
