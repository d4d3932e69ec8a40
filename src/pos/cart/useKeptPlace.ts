import { type RefObject, useEffect } from "react";

/**
 * While a phone's keyboard leaves, the cart has the whole screen for a moment, and a list that fits begins at its top.
 * Afterwards it shows again what it showed before.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = list.current;
    if (!element) return;
    // Both are read by the observer, once the browser has laid out the list: to ask now would have it do so at once.
    let place: number | undefined;
    let height = 0;
    let hadKeyboard = false;
    const remember = () => {
      // At another height it was the browser that scrolled, not the person.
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
