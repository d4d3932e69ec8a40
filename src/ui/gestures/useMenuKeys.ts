import { type RefObject, useEffect } from "react";

const ENTRY = '[role^="menuitem"], [role="option"]';

/** Arrow keys lead from a menu's button, or from a search, into the open list, and round its entries. */
export function useMenuKeys(box: RefObject<HTMLElement | null>, isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return;
    const element = box.current;
    const move = (event: KeyboardEvent) => {
      const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
      const entries = element?.querySelectorAll<HTMLElement>(ENTRY) ?? [];
      if (!step || !entries.length) return;
      event.preventDefault();
      const focused = [...entries].findIndex((entry) => entry.matches(":focus"));
      const from = focused < 0 && step < 0 ? 0 : focused;
      entries[(from + step + entries.length) % entries.length]?.focus();
    };
    element?.addEventListener("keydown", move);
    return () => element?.removeEventListener("keydown", move);
  }, [box, isOpen]);
}
