import { useLayoutEffect, useRef } from "react";

/**
 * Scrolls to the beginning of what a buyer opens. Otherwise it could lie above the visible part, after a long list, or
 * far below the offers. `view` names what is open. "Back" changes it too, but then the page stays where the browser
 * puts it.
 */
export function useOpenedInSight(view: string) {
  const area = useRef<HTMLDivElement>(null);
  const opened = useRef<HTMLDivElement>(null);
  const isOpening = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another view has its own place
  useLayoutEffect(() => {
    if (!isOpening.current) return;
    isOpening.current = false;
    const isLow = () => readTop(opened.current) > window.innerHeight / 2;
    if (readTop(area.current) < 0 || isLow()) area.current?.scrollIntoView({ behavior: "instant" });
    if (isLow()) opened.current?.scrollIntoView({ behavior: "instant" });
  }, [view]);
  const bringIntoSight = () => {
    isOpening.current = true;
  };
  return { area, opened, bringIntoSight };
}

const readTop = (element: HTMLElement | null) => element?.getBoundingClientRect().top ?? 0;
