import { type Contact, findPoint, type PressEvent, type PressPoint } from "./longPressInput";

interface FingerHandlers {
  move(event: PressEvent, point: PressPoint): void;
  release(event: PressEvent): void;
  /** The browser took the finger over, to scroll for instance, or took it from the element that had captured it. */
  takeOver(event: PressEvent): void;
}

const EVENTS = {
  pointer: { move: "pointermove", release: "pointerup", takeOver: ["pointercancel", "lostpointercapture"] },
  touch: { move: "touchmove", release: "touchend", takeOver: ["touchcancel"] },
  mouse: { move: "mousemove", release: "mouseup", takeOver: [] },
} as const;

/**
 * Hears of one finger, and of no other, until the returned function is called. It listens on the window: when the finger is
 * lifted, something that the press opened may lie above the element.
 */
export function followFinger(
  { pressType, contactId }: Contact,
  usesTouchEvents: boolean,
  { move, release, takeOver }: FingerHandlers,
): () => void {
  const listening = new AbortController();
  const listen = (type: keyof WindowEventMap, handle: (event: PressEvent, point: PressPoint) => void) => {
    const handleOwn = (event: Event) => {
      const point = findPoint(event as PressEvent, contactId);
      if (!point) return;
      if (usesTouchEvents && event.cancelable) event.preventDefault();
      handle(event as PressEvent, point);
    };
    window.addEventListener(type, handleOwn, { capture: true, passive: !usesTouchEvents, signal: listening.signal });
  };
  const events = EVENTS[pressType];
  listen(events.move, move);
  listen(events.release, release);
  for (const type of events.takeOver) listen(type, takeOver);
  return () => listening.abort();
}
