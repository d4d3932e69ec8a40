import { type RefObject, useEffect, useEffectEvent } from "react";
import type { Point } from "../../ui/images/photoText/layerPlacement";

interface TouchHandlers {
  start: (fingers: Point[], event: TouchEvent) => void;
  move: (fingers: Point[], event: TouchEvent) => void;
  /** Receives the fingers that are still down, and the one that was lifted. */
  end: (fingers: Point[], lifted: Point | undefined) => void;
  cancel: () => void;
}

const TYPES = ["touchstart", "touchmove", "touchend", "touchcancel"] as const;

/**
 * Listens to touches directly on the element, because React's own events can't keep the browser from scrolling or
 * zooming the page.
 */
export function useTouches(element: RefObject<HTMLElement | null>, handlers: TouchHandlers): void {
  const handle = useEffectEvent((event: TouchEvent) => {
    const fingers = listPoints(event.touches);
    if (event.type === "touchstart") handlers.start(fingers, event);
    else if (event.type === "touchmove") handlers.move(fingers, event);
    else if (event.type === "touchend") handlers.end(fingers, listPoints(event.changedTouches)[0]);
    else handlers.cancel();
  });
  useEffect(() => {
    const listening = new AbortController();
    for (const type of TYPES) {
      element.current?.addEventListener(type, (event) => handle(event), { passive: false, signal: listening.signal });
    }
    return () => listening.abort();
  }, [element]);
}

const listPoints = (touches: TouchList) => Array.from(touches, ({ clientX, clientY }) => ({ x: clientX, y: clientY }));

export const measureWay = (from: Point, to: Point): Point => ({ x: to.x - from.x, y: to.y - from.y });

export function preventScrolling(event: TouchEvent): void {
  if (event.cancelable) event.preventDefault();
}
