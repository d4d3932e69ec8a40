import { type RefObject, useEffect } from "react";

/**
 * Restores the list's scroll position after a phone's keyboard closes. For a moment the cart has the whole screen then,
 * and a list that fits jumps to its top.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = list.current;
    if (!element) return;
    // Both are read in the observer, after the browser's own layout: reading them here would force another.
    let place: number | undefined;
    let height = 0;
    let hadKeyboard = false;
    const remember = () => {
      // If the height has changed, it was the browser that scrolled, and not the person.
      if (!isKeyboardOpen() && element.clientHeight === height) place = element.scrollTop;
    };
    const observer = new ResizeObserver(() => {
      place ??= element.scrollTop;
      const hasKeyboard = isKeyboardOpen();
      if (hadKeyboard && !hasKeyboard) element.scrollTop = place;
      hadKeyboard = hasKeyboard;
      height = element.clientHeight;
    });
    observer.observe(element);
    element.addEventListener("scroll", remember, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener("scroll", remember);
    };
  }, [list]);
}

const isKeyboardOpen = () => document.documentElement.classList.contains("quorvi-keyboard-open");
