import { useLayoutEffect, useRef } from "react";

/** Until somebody can have seen that something else has come under their finger. */
const LOOK_MS = 500;

/**
 * For an element whose buttons change places with its content: an order that goes makes room for the next, and a button for the one
 * beside it. A hand that presses once more, or shakes off water, must not press that one too.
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
