import { useLayoutEffect, useRef } from "react";

/**
 * What a buyer opens begins where they see it: neither above them, when they come from the end of a long list, nor below the
 * offers. `view` names what is open; "back" changes it too, and leaves the page where the browser puts it.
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
