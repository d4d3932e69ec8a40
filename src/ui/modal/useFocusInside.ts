import { type RefObject, useEffect } from "react";

const FOCUSABLE =
  'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [tabindex]:not([tabindex="-1"]), [contenteditable="true"]';

/** The keyboard stays inside while this is open, and afterwards is back where it was. */
export function useFocusInside(container: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = container.current;
    const before = document.activeElement;
    if (!element) return;
    if (!element.contains(before)) element.focus({ preventScroll: true });

    const keepInside = (event: KeyboardEvent) => {
      if (event.key !== "Tab") return;
      const stops = [...element.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((stop) => stop.offsetParent !== null);
      const [first, last] = [stops[0], stops.at(-1)];
      const isAtStart = document.activeElement === first || document.activeElement === element;
      const next = event.shiftKey ? isAtStart && last : document.activeElement === last && first;
      if (!next) return;
      event.preventDefault();
      next.focus();
    };
    element.addEventListener("keydown", keepInside);
    return () => {
      element.removeEventListener("keydown", keepInside);
      if (before instanceof HTMLElement && !opensKeyboard(before)) before.focus({ preventScroll: true });
    };
  }, [container]);
}

/** On a phone, going back to a text field would bring the on-screen keyboard up again. */
function opensKeyboard(element: HTMLElement): boolean {
  return element.matches("input, textarea, [contenteditable]") && matchMedia("(pointer: coarse)").matches;
}
