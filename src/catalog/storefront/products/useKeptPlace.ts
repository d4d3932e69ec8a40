import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * Keeps an element in its place on the screen while something above it appears or disappears, which Safari doesn't do
 * by itself. Call the returned function right before such a change.
 */
export function useKeptPlace<Kept extends HTMLElement>(): [element: RefObject<Kept | null>, keepPlace: () => void] {
  const element = useRef<Kept>(null);
  const top = useRef<number>(undefined);
  const readTop = () => element.current?.getBoundingClientRect().top ?? 0;
  useLayoutEffect(() => {
    if (top.current === undefined) return;
    window.scrollBy({ top: readTop() - top.current, behavior: "instant" });
    top.current = undefined;
  });
  return [
    element,
    () => {
      top.current = readTop();
    },
  ];
}
