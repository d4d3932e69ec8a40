import { type RefObject, useEffect, useEffectEvent } from "react";
import { armGhostClickGuard } from "./ghostClickGuard";

/** For what opens over the page without covering it: a press beside it, or Escape, closes it and does nothing else. */
export function useOutsidePress(inside: RefObject<HTMLElement | null>, isOpen: boolean, onClose: () => void): void {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    if (!isOpen) return;
    const closeFromOutside = (press: PointerEvent) => {
      if (inside.current?.contains(press.target as Node)) return;
      armGhostClickGuard(press);
      close();
    };
    const closeOnEscape = (event: KeyboardEvent) => {
      if (event.key !== "Escape" || event.defaultPrevented) return;
      event.preventDefault();
      close();
    };
    window.addEventListener("pointerdown", closeFromOutside, { capture: true });
    window.addEventListener("keydown", closeOnEscape);
    return () => {
      window.removeEventListener("pointerdown", closeFromOutside, { capture: true });
      window.removeEventListener("keydown", closeOnEscape);
    };
  }, [inside, isOpen]);
}
