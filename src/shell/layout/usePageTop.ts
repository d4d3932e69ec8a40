import { type RefObject, useLayoutEffect } from "react";

/** Tells the styles where the page begins: strips come and go above it. */
export function usePageTop(page: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const element = page.current;
    if (!element) return;
    const { style } = document.documentElement;
    const observer = new ResizeObserver(() =>
      style.setProperty("--quorvi-page-top", `${element.getBoundingClientRect().top}px`),
    );
    observer.observe(element);
    return () => {
      observer.disconnect();
      style.removeProperty("--quorvi-page-top");
    };
  }, [page]);
}
