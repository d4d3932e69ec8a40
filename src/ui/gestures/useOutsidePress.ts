import { type RefObject, useEffect, useEffectEvent } from "react";
import { armGhostClickGuard } from "./ghostClickGuard";

/** The element that holds everything, or a test for what is drawn in several places. */
type Inside = RefObject<HTMLElement | null> | ((target: Element) => boolean);

/**
 * For what opens over the page without covering it: a press beside it, or Escape, closes it and does nothing else. After
 * Escape the focus is back where it was. Whoever moves on with Tab leaves it closed.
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

/** One press closes the open list and opens what stands beside it: the next menu, or the form for whom the list lacks. */
function opensMenu(target: EventTarget | null): boolean {
  return target instanceof Element && target.closest("[data-quorvi-menu-button]") !== null;
}
