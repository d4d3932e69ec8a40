import { type CSSProperties, useEffect } from "react";
import { KEYBOARD_OPEN_PX } from "../../ui/modal/keyboardMetrics";
import { useKeyboardViewportState } from "../../ui/modal/keyboardViewportStore";
import { useIsWideScreen } from "../../ui/useIsWideScreen";

const KEYBOARD_SETTLED_MS = 180;

/** On a phone an open conversation fills what the on-screen keyboard leaves of the page. */
export function useChatViewport(isConversationOpen: boolean): { isKeyboardActive: boolean; style: CSSProperties } {
  const keyboard = useKeyboardViewportState(isConversationOpen);
  const { keyboardState, keyboardHeight, visibleViewportTop, visibleViewportHeight, sequence } = keyboard;
  useWindowAtItsTop(isConversationOpen, sequence);
  const isKeyboardActive = isConversationOpen && (keyboardState !== "closed" || keyboardHeight > KEYBOARD_OPEN_PX);
  // Without a keyboard the page knows its height by itself, also while somebody enlarges it with two fingers.
  const isKnown = isKeyboardActive && visibleViewportHeight > 0;
  const style = {
    "--quorvi-chat-mobile-viewport-top": `${isKnown ? visibleViewportTop : 0}px`,
    "--quorvi-chat-mobile-viewport-height": isKnown
      ? `${visibleViewportHeight}px`
      : "var(--quorvi-app-shell-viewport-height, 100dvh)",
  };
  return { isKeyboardActive, style: style as CSSProperties };
}

/** Browsers scroll the whole page to bring a field above the keyboard. The conversation is there already. */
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
