import { type RefObject, useLayoutEffect, useState } from "react";

/** By an element's own width: beside the menu, or in a split window, it is narrower than the window tells. */
export function useIsNarrowerThan(widthPx: number, element: RefObject<HTMLElement | null>): boolean {
  const [isNarrower, setIsNarrower] = useState(() => window.innerWidth < widthPx);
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
