import { useLayoutEffect, useRef } from "react";

/** The time that people need to see that something else has come under their finger. */
const LOOK_MS = 500;

/**
 * Ignores presses for a moment after the content of an element has changed. When an order leaves, the next one takes
 * its place, and so do buttons. A hand that presses once more, or shakes off water, must not press those.
 */
export function useSteadyPlace<Place extends HTMLElement>(content: string) {
  const place = useRef<Place>(null);
  const shown = useRef(content);
  useLayoutEffect(() => {
    const { style } = place.current ?? {};
    const isNew = shown.current !== content;
    shown.current = content;
    if (!style || !isNew) return undefined;
    style.pointerEvents = "none";
    const release = () => {
      style.pointerEvents = "";
    };
    const timer = setTimeout(release, LOOK_MS);
    return () => {
      clearTimeout(timer);
      release();
    };
  }, [content]);
  return place;
}
