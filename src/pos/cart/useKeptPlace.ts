import { type RefObject, useEffect } from "react";

/**
 * While a phone's keyboard leaves, the cart has the whole screen for a moment, and a list that fits begins at its top.
 * Afterwards it shows again what it showed before.
 */
export function useKeptPlace(list: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = list.current;
    if (!element) return;
    let { scrollTop: place, clientHeight: height } = element;
    let hadKeyboard = false;
    const remember = () => {
      // At another height it was the browser that scrolled, not the person.
      if (!isKeyboardOpen() && element.clientHeight === height) place = element.scrollTop;
    };
    const observer = new ResizeObserver(() => {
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
