import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";

/** Where people type, also into another frame: a card's number, for one. */
const TYPED_INTO = "input, textarea, select, iframe, [contenteditable]";
const LOOK_EVERY_MS = 100;

/**
 * A frame without rights can still call the keyboard to itself, and would read the address that a buyer is typing beside it.
 * While somebody types elsewhere, the frame has to be covered: then nobody can have pressed it, and if it has the keyboard all
 * the same, it took it. The field gets it back, and `stop` ends the frame.
 *
 * Gives whether to cover it.
 */
export function useKeyboardGuard(frame: RefObject<HTMLIFrameElement | null>, stop: () => void): boolean {
  const field = useRef<HTMLElement>(null);
  const [isTyping, setIsTyping] = useState(false);
  const note = (typedInto: HTMLElement | null) => {
    field.current = typedInto;
    setIsTyping(typedInto !== null);
  };
  const look = useEffectEvent(() => {
    const active = document.activeElement;
    if (active !== frame.current)
      return note(active instanceof HTMLElement && active.matches(TYPED_INTO) ? active : null);
    const robbed = field.current;
    if (!robbed) return;
    stop();
    robbed.focus();
  });
  // Who goes on by keyboard may come to the frame.
  const letPass = useEffectEvent((event: Event) => "key" in event && event.key === "Tab" && note(null));

  useEffect(() => {
    const end = new AbortController();
    const listen = (target: EventTarget, type: string, listener: (event: Event) => void) =>
      target.addEventListener(type, listener, { signal: end.signal });
    listen(document, "focusin", () => look());
    // The keyboard is nowhere until the next step.
    listen(document, "focusout", () => setTimeout(look));
    listen(document, "keydown", (event) => letPass(event));
    listen(window, "blur", () => look());
    return () => end.abort();
  }, []);

  // Nothing tells that the keyboard went from one frame to another.
  useEffect(() => {
    if (!isTyping) return;
    const timer = setInterval(() => look(), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [isTyping]);
  return isTyping;
}
