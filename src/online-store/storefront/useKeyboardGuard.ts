import { type RefObject, useEffect, useEffectEvent, useRef, useState } from "react";

/** Elements that people type into. They include frames, such as the field for a card's number. */
const TYPED_INTO = "input, textarea, select, iframe, [contenteditable]";
const LOOK_EVERY_MS = 100;

/**
 * Protects what a buyer types from a frame with the store's own code: even a frame without rights can move the focus to
 * itself, and would then read the address that is being typed beside it. While somebody types elsewhere, the frame has to be
 * covered, so that nobody can press it. If it gets the focus nevertheless, it has taken it: then the field gets the focus
 * back, and `stop` ends the frame.
 *
 * Returns whether the frame has to be covered.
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
  // With Tab, the focus may move to the frame.
  const letPass = useEffectEvent((event: Event) => "key" in event && event.key === "Tab" && note(null));

  useEffect(() => {
    const end = new AbortController();
    const listen = (target: EventTarget, type: string, listener: (event: Event) => void) =>
      target.addEventListener(type, listener, { signal: end.signal });
    listen(document, "focusin", () => look());
    // The focus only moves on after this event.
    listen(document, "focusout", () => setTimeout(look));
    listen(document, "keydown", (event) => letPass(event));
    listen(window, "blur", () => look());
    return () => end.abort();
  }, []);

  // Checked regularly, since no event tells that the focus moved from one frame to another.
  useEffect(() => {
    if (!isTyping) return;
    const timer = setInterval(() => look(), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [isTyping]);
  return isTyping;
}
