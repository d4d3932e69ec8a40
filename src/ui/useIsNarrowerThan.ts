import { type RefObject, useLayoutEffect, useState } from "react";

/** By an element's own width: beside the menu, or in a split window, it is narrower than the window tells. */
export function useIsNarrowerThan(widthPx: number, element: RefObject<HTMLElement | null>): boolean {
  // Until it is measured, by the window. Its `innerWidth` would lay out the page while that is still being made.
  const [isNarrower, setIsNarrower] = useState(() => !matchMedia(`(min-width: ${widthPx}px)`).matches);
  useLayoutEffect(() => {
    const measured = element.current;
    if (!measured) return;
    const measure = () => setIsNarrower(measured.getBoundingClientRect().width < widthPx);
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(measured);
    return () => observer.disconnect();
  }, [element, widthPx]);
  return isNarrower;
}
