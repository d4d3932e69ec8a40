import { type CSSProperties, useEffect } from "react";
import { KEYBOARD_OPEN_PX } from "../../ui/modal/keyboardMetrics";
import { useKeyboardViewportState } from "../../ui/modal/keyboardViewportStore";
import { useIsWideScreen } from "../../ui/useIsWideScreen";

const KEYBOARD_SETTLED_MS = 180;

/** Returns the position and height of an open conversation on phones, where it fills the space above the keyboard. */
export function useChatViewport(isConversationOpen: boolean): { isKeyboardActive: boolean; style: CSSProperties } {
  const keyboard = useKeyboardViewportState(isConversationOpen);
  const { keyboardState, keyboardHeight, visibleViewportTop, visibleViewportHeight, sequence } = keyboard;
  useWindowAtItsTop(isConversationOpen, sequence);
  const isKeyboardActive = isConversationOpen && (keyboardState !== "closed" || keyboardHeight > KEYBOARD_OPEN_PX);
  // Without a keyboard the browser determines the height itself. That also works while the page is zoomed.
  const isKnown = isKeyboardActive && visibleViewportHeight > 0;
  const style = {
    "--quorvi-chat-mobile-viewport-top": `${isKnown ? visibleViewportTop : 0}px`,
    "--quorvi-chat-mobile-viewport-height": isKnown
      ? `${visibleViewportHeight}px`
      : "var(--quorvi-app-shell-viewport-height, 100dvh)",
  };
  return { isKeyboardActive, style: style as CSSProperties };
}

/**
 * Scrolls the page back to its top. Browsers scroll it to bring a field above the keyboard, but the conversation is
 * already there.
 */
function useWindowAtItsTop(isConversationOpen: boolean, keyboardChange: number): void {
  const isPhone = !useIsWideScreen();
  // biome-ignore lint/correctness/useExhaustiveDependencies: it runs for each change of the keyboard
  useEffect(() => {
    if (!isPhone || !isConversationOpen) return;
    const scrollBack = () => window.scrollTo(0, 0);
    const frame = requestAnimationFrame(scrollBack);
    const timer = setTimeout(scrollBack, KEYBOARD_SETTLED_MS);
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, [isPhone, isConversationOpen, keyboardChange]);
}
