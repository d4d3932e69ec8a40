import { type RefObject, useLayoutEffect, useState } from "react";

/** Goes by an element's own width: beside the menu, or in a split window, it is narrower than the window. */
export function useIsNarrowerThan(widthPx: number, element: RefObject<HTMLElement | null>): boolean {
  // Until the element is measured, the window's width counts. Reading `innerWidth` would force a layout of the
  // unfinished page.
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
