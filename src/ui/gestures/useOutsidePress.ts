import { type RefObject, useEffect, useEffectEvent } from "react";
import { armGhostClickGuard } from "./ghostClickGuard";

/** The element that holds everything, or a test for what is drawn in several places. */
type Inside = RefObject<HTMLElement | null> | ((target: Element) => boolean);

/**
 * Closes something that opens over the page without covering it. A press beside it, or Escape, closes it and does
 * nothing else. After Escape the focus returns to where it was. Moving on with Tab closes it too.
 */
export function useOutsidePress(inside: Inside, isOpen: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  const isInside = useEffectEvent((target: EventTarget | null) => {
    if (typeof inside === "function") return target instanceof Element && inside(target);
    return inside.current?.contains(target as Node) ?? false;
  });
  useEffect(() => {
    if (!isOpen) return;
    const opener = document.activeElement;
    const closeFromOutside = (press: PointerEvent) => {
      if (isInside(press.target)) return;
      if (!opensMenu(press.target)) armGhostClickGuard(press);
      close();
    };
    const closeWhenLeft = ({ target }: FocusEvent) => {
      if (!isInside(target)) close();
    };
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.defaultPrevented) return;
      event.preventDefault();
      if (opener instanceof HTMLElement) opener.focus({ preventScroll: true });
      close();
    };
    window.addEventListener("pointerdown", closeFromOutside, { capture: true });
    window.addEventListener("focusin", closeWhenLeft);
    // Ahead of the dialog or the page that it opened in.
    window.addEventListener("keydown", closeOnEscape, { capture: true });
    return () => {
      window.removeEventListener("pointerdown", closeFromOutside, { capture: true });
      window.removeEventListener("focusin", closeWhenLeft);
      window.removeEventListener("keydown", closeOnEscape, { capture: true });
    };
  }, [isOpen]);
}

/**
 * Whether the press opens another menu, or the form for somebody who is missing in the list. Such a press may close the
 * open list and do its own work at once.
 */
function opensMenu(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("[data-quorvi-menu-button]") !== null;
}
