import { type RefObject, useLayoutEffect, useRef } from "react";

/**
 * An element that stays where a buyer has it while something above it comes or goes: Safari doesn't see to that by itself.
 * What is given with it is called right before such a change.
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
