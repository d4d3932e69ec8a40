import { type RefObject, useEffect } from "react";

const ENTRY = '[role^="menuitem"]';

/**
 * Arrow keys lead from a menu's button into the open list, and round its entries. The opener is for a button that stands
 * outside of the list's box.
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
    for (const start of [element, opener]) start?.addEventListener("keydown", move);
    return () => {
      for (const start of [element, opener]) start?.removeEventListener("keydown", move);
    };
  }, [box, isOpen, opener]);
}
