import { useEffect, useRef, useState } from "react";
import { useKeyboardViewportState } from "../../ui/modal/keyboardViewportStore";

const LEAST_KEYBOARD_PX = 80;
const GAP_PX = 4;
/** The time after which the browser has finished making room for the keyboard. */
const SETTLED_MS = 160;

/**
 * Keeps a field and its suggestions visible while a phone's keyboard takes half of the screen, by scrolling the field
 * to the top.
 */
export function useFieldAboveKeyboard(isEnabled: boolean) {
  const { isKeyboardOpen, keyboardHeight, keyboardState } = useKeyboardViewportState(isEnabled);
  const isKeyboardBusy =
    isEnabled &&
    (isKeyboardOpen ||
      keyboardHeight > LEAST_KEYBOARD_PX ||
      keyboardState === "opening" ||
      keyboardState === "closing");
  const box = useRef<HTMLDivElement>(null);
  const [isFocused, setIsFocused] = useState(false);

  useEffect(() => {
    if (!isEnabled || !isFocused) return;
    const lift = (behavior: ScrollBehavior) => liftToTop(box.current, behavior);
    const frame = requestAnimationFrame(() => lift(isKeyboardBusy ? "instant" : "smooth"));
    const timer = isKeyboardBusy ? setTimeout(() => lift("instant"), SETTLED_MS) : undefined;
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [isEnabled, isFocused, isKeyboardBusy]);

  const field = { box, onFocus: () => setIsFocused(true), onBlur: () => setIsFocused(false) };
  // On other devices the field itself keeps its list visible.
  return { isKeyboardBusy, field: isEnabled ? field : undefined };
}

function liftToTop(field: HTMLElement | null, behavior: ScrollBehavior): void {
  const area = field?.closest('[data-quorvi-modal-scroll-area="true"]');
  if (!field || !area) return;
  const distance = field.getBoundingClientRect().top - area.getBoundingClientRect().top;
  area.scrollTo({ top: Math.max(0, area.scrollTop + distance - GAP_PX), behavior });
}
