import { type RefObject, useEffect } from "react";

const ENTRY = '[role^="menuitem"]';

/**
 * Arrow keys lead from a menu's button into the open list, and round its entries. With a choice the focus is back at the
 * button, to which a window that opens next returns it. The opener is for a button that stands outside of the list's box.
 */
export function useMenuKeys(box: RefObject<HTMLElement | null>, isOpen: boolean, opener?: HTMLElement): void {
  useEffect(() => {
    if (!isOpen) return;
    const element = box.current;
    const move = (event: KeyboardEvent) => {
      // With Shift, the arrows move the entry itself, if the menu can be reordered.
      const step = event.shiftKey ? 0 : { ArrowDown: 1, ArrowUp: -1 }[event.key];
      const entries = element?.querySelectorAll<HTMLElement>(ENTRY) ?? [];
      if (!step || !entries.length) return;
      event.preventDefault();
      const focused = [...entries].findIndex((entry) => entry.matches(":focus"));
      const from = focused < 0 && step < 0 ? 0 : focused;
      entries[(from + step + entries.length) % entries.length]?.focus();
    };
    // Ahead of the entry's own work, which may move the focus elsewhere. A field that is typed in keeps it.
    const leave = ({ target }: MouseEvent) => {
      const entry = (target as Element).closest(`${ENTRY}:not([aria-disabled="true"])`);
      const focused = document.activeElement;
      if (!entry || !(focused === document.body || entry.contains(focused))) return;
      const button = opener ?? element?.querySelector<HTMLElement>('[aria-expanded="true"]');
      button?.focus({ preventScroll: true });
    };
    element?.addEventListener("click", leave, { capture: true });
    for (const start of [element, opener]) start?.addEventListener("keydown", move);
    return () => {
      element?.removeEventListener("click", leave, { capture: true });
      for (const start of [element, opener]) start?.removeEventListener("keydown", move);
    };
  }, [box, isOpen, opener]);
}
